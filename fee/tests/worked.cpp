#include "clinic.h"

#include <QTest>

// Visits worked out by hand from the fee rules.
//
// "+" starts the orders that the following visits share: claim code ("-" for none), order code, item class /
// fee modifier / receipt group / price type, prices, dose x days. A line that starts with a date is a visit,
// with insurance class and kind, and what is special about it: settings by number, for one. Below it stands
// what must come out: ">" its statement lines (item, claim code, name, unit price, quantity x days), "=" the
// categories (count, amounts I and II), "$" totals.
static const char *const cases = R"(
# Consultations: codes and age groups change with the date, since July 2001 the price with the department.
19981231 01.보험외래 01.초진 age=0.11
> 01/01 AA100100 초진료 1세미만 8700
19981231 01.보험외래 04.재진 age=3
> 01/02 AA200800 재진료 3세이상 6세미만 5600
19990101 01.보험외래 01.초진 age=0.11
> 01/01 AA100600 초진료 6세미만 7900
20000331 01.보험외래 04.재진 age=6
> 01/02 AA200000 재진료 5200
20000401 01.보험외래 04.재진 13=03.병원
> 01/02 AA200000 재진료 5200
20010630 01.보험외래 02.초진심야 age=5.11 dept=16
> 01/01 AA104610 초진료심야 6세미만 10000
> MO/01 야간
20010701 01.보험외래 02.초진심야 age=5.11 dept=16
> 01/01 AA164610 초진료심야 6세미만 9800
> MO/01 야간
20010701 01.보험외래 04.재진 dept=5
> 01/02 AA254000 재진료 5400
20011231 01.보험외래 04.재진 13=03.병원
> 01/02 AA245000 재진료 5500
20020101 01.보험외래 04.재진 13=03.병원
> 01/02 AA255000 재진료 5400
20030301 01.보험외래 04.재진 age=0.11
> 01/02 AA254100 재진료 1세미만 6600
20030301 01.보험외래 04.재진 age=3
> 01/02 AA254600 재진료 3세이상 6세미만 5800
20030301 01.보험외래 01.초진 age=2 13=03.병원
> 01/01 AA155600 초진료 6세미만 7900

# Two of a day: a first visit costs 7400, at night 9400, a return visit 5400, at night 6900.
20030512 01.보험외래 07.초진+재진
= 2: 1 7400+0, 3: 1 5400+0, 14: 1 0+0
20030512 01.보험외래 08.초진+재심
= 2: 1 7400+0, 3: 1 6900+1, 14: 1 0+0
20030512 01.보험외래 10.재진+재심
= 3: 2 12300+1, 14: 1 0+0
20030512 01.보험외래 11.초심+재심
= 2: 1 9400+1, 3: 1 6900+1, 14: 1 0+0
20030512 01.보험외래 12.재심+재심
= 3: 2 13800+2, 14: 1 0+0
20030512 01.보험외래 14.재공+재공
= 3: 2 13800+2, 14: 1 0+0
20030512 01.보험외래 15.입초+심야
= 2: 1 7400+0, 14: 1 0+0
20030512 01.보험외래 16.입재+심야
= 3: 1 5400+0, 14: 1 0+0
20030512 01.보험외래 19.초심+재진
= 2: 1 9400+1, 3: 1 5400+0, 14: 1 0+0
# The total of an industrial accident adds the marks of night and holiday, and is cut to tens.
20030512 14.산재통원 13.초공+재공
> 15/01 AA154050 초진료공휴 9400
> MO/01 야간
> 16/01 AA254050 재진료공휴 6900
> MO/02 야간
= 1: 1 9400+1, 2: 1 6900+1
$ So1=16300 So2=2 Tot=16300 Cho=16300 BuWon=0

# Relatives, and treatment without the doctor
20000331 01.보험외래 17.재진가족
> 01/02 AA120000 초진외래병원관리료 2500
20000401 01.보험외래 17.재진가족 13=03.병원
> 01/02 AA103000 진찰행위없음 2500
20000401 01.보험외래 17.재진가족 13=06.의원
> 01/02 AA100000 진찰행위없음 2500
20010701 01.보험외래 17.재진가족 13=03.병원 dept=16
> 01/02 AA265090 가족내원상담 2700
20000331 01.보험외래 18.재진치료
> 01/02 AA220000 재진외래병원관리료 1900

# A vagrant counts as 30 years older, in the fee and in his share.
20030512 01.보험외래 01.초진 special=03.행려 age=5
> 01/01 AA154000 초진료 7400
$ Bu=3000
20030512 01.보험외래 01.초진 special=03.행려 age=35
$ Bu=1500

# Consultations ordered by hand
+ AA154110 FI 4/0/1/1 행위=100
+ AA222 TRE 4/0/1/1 행위=40
+ AH201 ROUND 4/0/1/1 행위=30
+ BB100 ETC 4/0/1/1 행위=20
20010630 01.보험외래 00 age=5
= 6: 4 9500+0, 14: 1 0+0
20030512 01.보험외래 00 age=5
> 01/01 AA154610 FI 6세미만 5500
> 01/02 AA222 TRE 2000
> 01/03 AH201 ROUND 1500
> J./12 BB100 ETC 1000
= 2: 1 5500+1, 3: 1 2000+0, 4: 1 1500+0, 6: 1 1000+0, 14: 1 0+0

# Points become won in 2001, and are rounded to two decimals from the day after.
+ D2200 LAB 31/0/14/1 행위=10.096
20001231 01.보험외래 00
> 09/01 D2200 LAB 10
= 14: 1 0+0, 29: 1 0+10.096
20010101 01.보험외래 00
> 09/01 D2200 LAB 500
20010102 01.보험외래 00
> 09/01 D2200 LAB 510

# Car insurance and public duty raise materials by item 99, fees and radiology by item 98, blood by none.
+ B1 BLOOD 28/0/11/3 재료=1000 자보=500
+ R1 MAT 36/0/15/3 재료=1001 3x1
+ D1 LAB 31/0/14/2 행위=1000
+ G1 FILM 35/0/15/3 재료=1000
20030512 12.자보통원 00
> 08/03 B1 BLOOD 1000
> 10/02 R1 MAT 1151 3x1
> 09/02 D1 LAB 1200
> 10/01 G1 FILM 1200
= 14: 1 0+0, 27: 1 1000+0, 30: 1 0+1200, 31: 1 1200+0, 32: 3 3453.45+0
$ Ga=0.25 Tot=7153.45 Bu=0 Cho=7153.45
# Whole won before the quantity, until 2000
20001231 12.자보통원 00
= 14: 1 0+0, 27: 1 1000+0, 30: 1 0+1200, 31: 1 1200+0, 32: 3 3453+0
20030512 16.공상외래 00
= 14: 1 0+0, 27: 1 1000+0, 29: 1 0+1200, 31: 1 1200+0, 32: 3 3453.45+0

# A customary price above the insured one is paid besides, one below it instead.
+ D1 LAB 31/0/14/1 행위=100 일반=7000 2x1 custom
20030512 01.보험외래 00
= 14: 1 0+0, 29: 2 0+10000, 36: 2 4000+0
$ Tot=11500 Bu=3000 BuWon=3000 GrandTot=4000
+ D1 LAB 31/0/14/1 행위=100 일반=3000 2x1 custom
20030512 01.보험외래 00
$ Tot=11500 Bu=3000 Cho=8500 BuWon=3200 GrandTot=3000
20030512 01.보험외래 00 age=70
$ Bu=1500 BuWon=1200 GrandTot=3000
+ D1 LAB 31/0/14/1 행위=100 일반=3000 5x1 custom
20030512 01.보험외래 00
$ Tot=28750 Bu=8625 BuWon=6900 GrandTot=3000
# 747.5 won are taken off as 748, and 30 percent of the rest are 6000.45.
+ B1 BLOOD 28/0/11/3 재료=20002
+ D1 LAB 31/0/14/2 행위=650 일반=500 custom
+ - MEMO 53/0/0/0 일반=100 custom
20030512 01.보험외래 00
$ Tot=20749.5 BuWon=6000 GrandTot=500
# A count of 3.5 is 4.
+ M0111 A 26/0/9/2 행위=1000 0.7x5
20030512 01.보험외래 00
= 14: 1 0+0, 25: 4 0+3500

# Not covered: by the mark of the order, by its class, or taken out of the claim
+ - TOOTH+ 31/0/23/1 행위=100 일반=7000 2x1
+ - BRUSH- 31/0/7/1 행위=100
+ D1 LAB 31/0/14/1 행위=100 일반=7000 tn2
+ - PAPER 1/0/25/4 일반=3000
+ - SCORE 0/0/24/1 일반=1000
+ - PILL 1/0/3/4 일반=500 1x3
+ - SYRUP+ 12/0/3/3 재료=300 일반=500 1x3
20030512 01.보험외래 00
> NO/12 TOOTH+ 7000 2x1
> NO/03 BRUSH- 5000
> NO/05 D1^ LAB 7000
> NO/14 PAPER 3000
> NO/13 SCORE 1000
> NO/02 PILL 500 1x3 원외
> NO/02 SYRUP+ 500 1x3 원외
$ Tot=0 BuWon=0 GrandTot=23000
20030512 14.산재통원 00
$ Tot=0 BuWon=23000 GrandTot=0

# Prescribed: a fee by the days until June 2001, from September 2000 one more for a second kind of drug
+ A1 TAB 12/0/3/3 재료=110 3x7
+ B1 OINT 13/0/4/3 재료=500 1x3
20000630 01.보험외래 00
> 03/01 A1 TAB 110 3x7
> 03/02 B1 OINT 500 1x3
> 03/01 J1070000 내복약  7일분 370
> 03/02 J1600000 외용 내복 동시투약 600
> 01/03 AL400000 외래의약품관리료 130 1x7
= 4: 7 910+0, 14: 7 2310+370, 15: 3 1500+600
20000701 01.보험외래 00
> 03/03 A1 TAB 0 3x7 원외
> 03/03 B1 OINT 0 1x3 원외
> 03/03 J3070000 내복약  7일분 1700
= 14: 1 0+0, 16: 1 0+1700
20000901 01.보험외래 00
= 14: 1 0+0, 16: 1 0+2150
20010630 01.보험외래 00
= 14: 1 0+0, 16: 1 0+2300
20010701 01.보험외래 00
= 14: 1 0+0, 16: 3 0+0
20010630 14.산재통원 00
> 19/01 A1 TAB 0 3x7 원외
> 19/01 B1 OINT 0 1x3 원외
> 32/01 J3070000 내복약  7일분 1850
> 32/01 J3501000 내복과 외용or주사 동시처방전 450
= 5: 3 0+0, 23: 0 0+2300
+ B1 OINT 13/0/4/3 재료=500 1x3
20000701 01.보험외래 00
> 03/03 B1 OINT 0 1x3 원외
> 03/03 J3500000 외용약 단독 처방전 900

# Dispensed in house
+ A1 TAB 12/0/3/3 재료=110 1x10
19991114 01.보험외래 00
> 03/01 A1 TAB 110 1x10
> 03/01 J1100000 내복약  10일분 950
19991115 01.보험외래 00
> 03/01 A1 TAB 110 1x10
> 03/01 J1100000 내복약  10일분 400
> 01/03 AL400000 외래의약품관리료 130
20000401 01.보험외래 00 13=03.병원 age=5
> 03/01 A1 TAB 110 1x10
> 03/01 J1100600 내복약  10일분 만6세미만 440
> 01/03 AL300000 외래의약품관리료 130 1x10
+ A1 TAB 12/0/3/3 재료=110 1x45
19991114 01.보험외래 00 age=5
> 03/01 A1 TAB 110 1x45
> 03/01 J1160600 내복약 16일분이상 만6세미만 1650
> 03/01 J1170600 내복약 30일초과 만6세미만 770
19991115 01.보험외래 00
> 03/01 A1 TAB 110 1x45
> 03/01 J1180000 내복약 31일분이상 60일분까지 470
> 01/03 AL400000 외래의약품관리료 130
20030512 01.보험외래 00 13=03.병원 special=09
> 03/01 A1 TAB 110 1x45
> 03/01 J5170000 내복약 31일분이상 1850
> 01/03 AL717000 의약품관리료 외래40~59일분 950
+ A1 TAB 12/0/3/3 재료=110 1x5
+ B1 OINT 13/0/4/3 재료=500 1x3
20011231 01.보험외래 00 13=03.병원 special=09
= 4: 5 700+0, 14: 5 550+750, 15: 3 1500+600
20020101 01.보험외래 00 13=03.병원 special=09
> 03/01 A1 TAB 110 1x5
> 03/02 B1 OINT 500 1x3
> 03/01 J5050000 내복약 5일분 1250
> 03/02 J5600000 외용약 내복약 동시 700
> 01/03 AL705000 의약품관리료 외래5일분 350
= 4: 1 350+0, 14: 5 550+1250, 15: 3 1500+700
20020101 01.보험외래 00 special=09
= 4: 1 350+0, 14: 5 550+0, 15: 3 1500+0
+ A1 TAB 12/0/3/3 재료=110 1x2
19991114 01.보험외래 00
> 03/01 A1 TAB 110 1x2
> 03/01 J1020000 내복약 2일분 500
+ A1 TAB 12/0/3/3 재료=110 1x20
20030512 01.보험외래 00 13=03.병원 special=09
> 03/01 A1 TAB 110 1x20
> 03/01 J5160000 내복약 16일분이상 30일분까지 1800
> 01/03 AL715000 의약품관리료 외래20~27일분 850
+ A1 TAB 12/0/3/3 재료=110 1x90
20000630 01.보험외래 00 13=02.종합병원
> 03/01 A1 TAB 110 1x90
> 03/01 J1190000 내복약 61일분이상 480
> 01/03 AL200000 외래의약품관리료 130 1x90
20030512 01.보험외래 00 13=06.의원 special=09 450=YES
> 03/01 A1 TAB 110 1x90
> 01/03 AL719000 의약품관리료 외래90일분 이상 1050

# Infusions, one of them without its drug
+ S1 NS 18/0/5/3 재료=1000
+ S3 DW 20/28/5/3 재료=3000
20030512 01.보험외래 00 age=7.11
> 04/03 KK051300 수액제 100ml미만 만8세미만 1170
> 04/03 S1 NS 1000
> 04/03 KK053300 수액제501~1000ml 만8세미만 1690
> 01/03 AL801000 의약품관리료 외래1일분 150
= 4: 1 150+0, 14: 1 0+0, 19: 2 1000+2860
20030512 14.산재통원 00 age=7.11
= 8: 1 1000+0, 10: 1 0+0, 20: 1 150+0, 24: 0 0+2860
# Three days of injections: car insurance pays each technique, the others one.
+ C1 IM 16/0/5/3 재료=1000 1x3
+ C2 IV 17/0/5/3 재료=2000 1x3
20030512 12.자보통원 00 201=02
= 4: 1 150+0, 14: 1 0+0, 17: 3 3000+1500, 18: 3 6000+1860
20030512 01.보험외래 00
= 4: 1 150+0, 14: 1 0+0, 17: 1 3000+500, 18: 1 6000+620
20030512 14.산재통원 00
= 6: 1 3000+0, 7: 1 6000+0, 20: 1 150+0, 24: 0 0+1120
# The increase of car insurance is also on the fees that follow from an order.
+ C1 IM 16/0/5/3 재료=1000
20030512 12.자보통원 00
= 4: 1 180+0, 14: 1 0+0, 17: 1 1150+600
# Two and a half ampoules a day are two injections, in a ward after a car accident three.
+ C1 IM 16/0/5/3 재료=100 2.5x3
20030512 00.일반외래 00
= 4: 1 150+0, 14: 1 0+0, 17: 6 750+500
20030512 12.자보통원 00 201=02
= 4: 1 150+0, 14: 1 0+0, 17: 6 750+3000
20030512 07.보험입원 00
= 14: 1 0+0, 17: 2 750+1000
+ AB100000 ROOM 5/0/2/3 행위=10000 1x4
+ C1 IM 16/0/5/3 재료=100 2.5x3
+ C2 IV 17/0/5/3 재료=200 1x6
20030512 07.보험입원 00 300=YES
= 7: 4 40000+0, 17: 6 750+3000, 18: 6 1200+2480
20030512 13.자보입원 00 300=YES 201=02
= 7: 4 40000+0, 17: 9 750+4500, 18: 6 1200+2480
20030512 07.보험입원 00 300=YES in=20030508 out=20030512
= 4: 1 550+0, 7: 4 40000+0, 17: 6 750+1000, 18: 6 1200+620

# Night, holiday, second and third operations, in price and code
+ M0112 A 26/0/9/2 행위=1000 y=20019
+ M0113 B 26/0/9/2 행위=1000 y=01800
+ M0114 C 27/0/10/2 행위=1000 y=02000
+ M0115015 D 27/0/10/2 재료=300 행위=1000
+ T2011 E 29/9/12/2 행위=1000 y=20000
20030512 01.보험외래 00
> 08/01 M0112052 A 2550
> 08/01 M0113001 B 1500
> 08/01 M0114003 C 1800
> 08/01 M0115015 D 300
> 08/03 T2011052 E 1500
+ L0101 AN 23/0/6/2 행위=1000
+ T6010 CAST 29/12/12/2 행위=1000
20030512 01.보험외래 03.초진공휴 age=3
> 01/01 AA154650 초진료공휴 3세이상 6세미만 9900
> MO/01 야간
> 05/01 L0101350 AN 1800
> 08/03 T6010355 CAST 1700
# Anaesthesia goes by the order's mark in the ward, elsewhere by the kind of visit.
+ L0101 A 23/0/6/2 행위=1000 y=20000
+ L0102 B 23/1/6/2 행위=1000 y=10000
+ L0103 C 23/14/6/2 행위=1000
20030512 07.보험입원 00
> 05/01 L0101050 A 1500
> 05/01 L0102000 B 1000
> 05/01 L0103000 C 1000
20030512 01.보험외래 15.입초+심야 age=70
> 01/01 AA154000 초진료 7400
> 05/01 L0101410 A 1800
> 05/01 L0102000 B 1000
> 05/01 L0103400 C 1300

# Films and tests
+ G1101 A 32/31/15/2 재료=100 행위=1000 3x1
+ G1201 B 32/0/15/1 재료=10 2x1
+ G2101 C 33/0/15/2 행위=1000 3x1
20030512 01.보험외래 00 age=5
> 10/01 G1101 A 1000 3x1
> 10/01 G1202000 2매-B 700
> 10/01 G2103300 3매-C 2070
+ G1101 XR 32/0/15/1 재료=10 행위=100 3x1
+ G2101 READ 34/0/15/1 행위=100 7x1
+ HA101005 GI 37/0/15/1 재료=20 행위=100
20030512 01.보험외래 00 age=7.11
> 10/01 G1103300 3매-XR 11250
> 10/01 G2105000 READ 13000
> 10/01 HA101305 GI 7000
20030512 01.보험외래 00 age=7.11 360=1 361=1 362=1 363=1
> 10/01 G1103306 3매-XR 12150
> 10/01 G2105000 READ 13000
> 10/01 HA101306 GI 7500
# Sent to another laboratory
+ D1 A 31/2/14/2 행위=1000
+ D2 B 31/3/14/2 행위=1000
+ D3 C 31/4/14/2 행위=1000
+ D4 D 31/5/14/2 행위=1000
19980630 01.보험외래 00
= 14: 1 0+0, 30: 4 4780+0
19980701 01.보험외래 00
= 14: 1 0+0, 30: 4 4830+0
19980531 02.보호1외래 00
= 14: 1 0+0, 30: 4 4250+0
19980601 02.보호1외래 00
= 14: 1 0+0, 30: 4 4380+0
19990101 02.보호1외래 00
= 14: 1 0+0, 30: 4 4400+0

# In the ward: reduced rooms were whole won until 2000.
+ AB100000 ROOM 5/0/2/3 행위=10005
20001231 07.보험입원 00 claimed=15
= 7: 1 9004+0, 14: 1 0+0
20010101 07.보험입원 00 claimed=15
= 7: 1 9004.5+0, 14: 1 0+0
20010101 15.산재입원 00 claimed=150
> 17/01 AB100900 ROOM(150일초과) 8504
# Medicine during the stay and for the time after it
+ A1 TAB 12/0/3/3 재료=110 1x8
+ C1 IM 16/0/5/3 재료=500
+ C1 IM 16/0/5/3 재료=500
20000331 07.보험입원 00 in=20000329
> 03/01 A1 TAB 110 1x8
> 04/01 C1 IM 500 2x1
> 03/01 J2000000 처방조제복약지도료 400
> 04/01 KK010000 피하,근육내주사 450 2x1
> 01/03 AL401000 입원의약품관리료 260
20010510 07.보험입원 00 in=20010509 out=20010510
> 03/01 A1 TAB 110 1x8
> 04/01 C1 IM 500 2x1
> 03/01 J2000000 처방조제복약지도료 150
> 03/01 J1070000 퇴원후 내복약  7일분 850
> 04/01 KK010000 피하,근육내주사 500 2x1
> 01/03 AL401000 입원의약품관리료 270
> 01/03 AL400000 퇴원후외래의약품관리료 140 1x7
= 4: 8 1250+0, 14: 8 880+1000, 17: 1 1000+1000
20030512 15.산재입원 00 in=20030510 out=20030512
> 19/01 A1 TAB 110 1x8
> 19/01 C1 IM 500 2x1
> 32/01 J2000000 처방조제복약지도료 150
> 32/01 J1070000 퇴원후 내복약  7일분 850
> 33/01 KK010000 피하,근육내주사 500 2x1
> 27/01 AL851000 의약품관리료 입원1일분 550
> 27/01 AL807000 의약품관리료 외래7일분 450
$ So1=2880 So2=2000 Tot=5140 Cho=5140

# Who pays: the 18 classes
+ B1 BLOOD 28/0/11/3 재료=4000
+ D1 LAB 31/0/14/2 행위=2000
+ CT1 CT 38/0/16/2 행위=1000
+ - SPLINT 42/0/20/3 재료=500
20030512 00.일반외래 00
$ Ga=0.15 Tot=7950 Bu=7950 Jang=0 Cho=0 YulYek=2 BuWon=7950 GrandTot=0
20030512 01.보험외래 00
$ Ga=0.15 Tot=7450 Bu=3000 Jang=0 Cho=4450 YulYek=2 BuWon=3000 GrandTot=500
20030512 02.보호1외래 00
$ Ga=0.11 Tot=7330 Bu=1000 Jang=0 Cho=6330 YulYek=0 BuWon=1000 GrandTot=500
20030512 03.보호2외래 00
$ Tot=7330 Bu=1611 Jang=0 Cho=5719
20030512 03.보호2외래 00 13=03.병원
$ Tot=7330 Bu=733 Jang=0 Cho=6597
20030512 04.보호2종장애 00
$ Tot=7330 Bu=861 Jang=750 Cho=5719
20030512 05.보호2종장애1차 00
$ Tot=7330 Bu=861 Jang=750 Cho=5719
20030512 05.보호2종장애1차 00 13=03.병원
$ Tot=7330 Bu=0 Jang=733 Cho=6597
20030512 06.일반입원 00
$ Tot=7450 Bu=7450 Jang=0 Cho=0 GrandTot=500
20030512 07.보험입원 00
$ Tot=7950 Bu=1705 Jang=0 Cho=6245 GrandTot=0
20030512 08.보호1입원 00
$ Tot=7330 Bu=0 Jang=0 Cho=7330 GrandTot=500
20030512 09.보호2입원 00
$ Tot=7330 Bu=733 Jang=0 Cho=6597
20030512 10.보호2종장애입원 00
$ Tot=7330 Bu=0 Jang=733 Cho=6597
20030512 11.보호2종장애입원1차 00
$ Tot=7330 Bu=0 Jang=733 Cho=6597
20030512 12.자보통원 00 201=02
$ Ga=0.25 Tot=8250 Bu=0 Jang=0 Cho=8250 GrandTot=0
20030512 13.자보입원 00 201=02
$ Ga=0.25 Tot=8250 Bu=0 Jang=0 Cho=8250 GrandTot=0
20030512 14.산재통원 00
$ Ga=0.13 Tot=7890 Bu=0 Jang=0 Cho=7890 BuWon=0 GrandTot=0
20030512 15.산재입원 00
$ Ga=0.13 Tot=7890 Bu=0 Jang=0 Cho=7890 BuWon=0 GrandTot=0
20030512 16.공상외래 00 203=02
$ Ga=0.15 Tot=7950 Bu=0 Jang=0 Cho=7950 GrandTot=0
20030512 17.공상입원 00 203=02
$ Ga=0.15 Tot=7950 Bu=0 Jang=0 Cho=7950 GrandTot=0
# Eye care is covered in the ward of medical aid, not for its outpatients.
+ - EYE 41/0/19/3 재료=1000
20030512 09.보호2입원 00
> 02/08 EYE 1000
$ Tot=1000 Bu=100 GrandTot=0
20030512 03.보호2외래 00
> J./09 EYE 1000
$ Tot=0 Bu=0 GrandTot=1000
# The mentally ill don't pay their meals: the fund's share is of the whole.
+ J0100 MEAL 40/0/18/3 재료=4000 1x3
20020301 10.보호2종장애입원 00 dx=F20
$ Tot=12000 Jang=1200 Cho=10800
20020301 10.보호2종장애입원 00 dx=J18
$ Tot=12000 Jang=0 Cho=12000
# 13 percent of 150 won are 19.5, and 170 in all.
+ D1 LAB 31/0/14/2 행위=150
20030512 14.산재통원 00
$ Tot=170

# The flat share of health insurance, by age, institution and date
+ B1 BLOOD 28/0/11/3 재료=14999
20030512 01.보험외래 00 age=64.11
$ Bu=3000 Cho=11999 YulYek=2 Flag=0
20030512 01.보험외래 00 age=65 13=06.의원
$ Bu=3000
20030512 01.보험외래 00 special=05
$ Bu=2999.8 BuWon=3000 Flag=1
20001231 01.보험외래 00
$ Bu=3200
20001231 01.보험외래 00 age=65
$ Bu=1200
20001231 01.보험외래 00 13=06.의원
$ Bu=3200
20010101 01.보험외래 00 13=06.의원
$ Bu=3000
20000630 01.보험외래 00 age=70
$ Bu=1200
# With a prescription
+ B1 BLOOD 28/0/11/3 재료=10000
+ A1 TAB 12/0/3/3 재료=110 1x7
20001231 01.보험외래 00
$ Tot=11955 Bu=3000
20001231 01.보험외래 00 age=65
$ Bu=1500
20030512 04.보호2종장애 00
$ Bu=350 Jang=750 Cho=8900
# Hospital patients paid the consultation whole until June 2001.
+ D1 LAB 31/0/14/2 행위=5000
20010630 01.보험외래 01.초진 13=03.병원
$ Tot=13250 Bu=9225
20010701 01.보험외래 01.초진 13=03.병원
$ Tot=13250 Bu=3975
# Sterilisations are free of the surcharge.
+ R4130 VASEC 27/13/10/2 행위=10000
20030512 01.보험외래 01.초진 special=02
$ Ga=0 Tot=10000 Bu=3000
)";

// Fees in won until 2000, since then in points of 50 won.
static QMap<int, RatePrices> ratesOn(const QString &ymd)
{
    // Percentages, and what patients pay
    QMap<int, RatePrices> rates{{21, {20}}, {30, {50}},  {31, {70}},         {32, {80}},         {37, {95}},
                                {38, {85}}, {40, {15}},  {41, {15000}},      {43, {30}},         {44, {1000}},
                                {46, {20}}, {47, {750}}, {42, {3200, 3000}}, {45, {1500, 1100}}, {48, {11}},
                                {49, {10}}, {62, {90}},  {63, {75}},         {50, {1200, 1500}}, {64, {25}},
                                {68, {13}}, {77, {10}},  {89, {30}},         {90, {20}},         {91, {30}},
                                {92, {50}}, {93, {50}},  {94, {20}},         {96, {40}},         {98, {20}},
                                {99, {15}}, {100, {25}}, {95, {15, 10}}};
    static const struct {
        int item;
        RatePrices won, points;
    } fees[] = {
        {19, {130}, {2.8f}},
        {20, {260}, {5.4f}},
        {22, {140}, {3}},
        {23, {0}, {40, 42, 44}},
        {24, {0}, {50, 52, 54}},
        {51, {7300, 2500}, {150, 148, 146}},
        {52, {9300}, {190, 188, 186}},
        {53, {5200, 1900}, {110, 108, 106}},
        {54, {7100}, {140, 138, 136}},
        {56, {1400}, {30}},
        {57, {1000}, {20}},
        {58, {600}, {10}},
        {59, {1100}, {24}},
        {60, {700}, {16}},
        {61, {400}, {8}},
        {70, {400}, {0}},
        {71, {500}, {0}},
        {72, {600}, {0}},
        {73, {50}, {0}},
        {74, {1500}, {0}},
        {75, {800, 900}, {16, 18, 20}},
        {76, {600}, {12, 0, 14}},
        {84, {450}, {10}},
        {85, {600}, {12.4f}},
        {86, {900}, {18}},
        {87, {1100}, {22}},
        {88, {1300}, {26}},
        {97, {700}, {0}},
    };
    const bool points = ymd >= "20010101";
    for (const auto &fee : fees) rates[fee.item] = points ? fee.points : fee.won;
    // Dispensing and management of drugs, by their days
    for (float i = 1; i <= 18; ++i)
        rates[int(i)] =
            points ? RatePrices{10 + i, 30 + i, 20 + i} : RatePrices{300 + 10 * i, 1000 + 100 * i};
    for (float i = 1; i <= 19; ++i) rates[100 + int(i)] = {2 + i, 10 + i};
    return rates;
}

static AskLine orderOf(const QString &text)
{
    const QStringList words = text.split(' '), classes = words[2].split('/');
    AskLine line =
        order(words[1], words[0] == "-" ? QString() : words[0],
              {classes[0].toInt(), classes[1].toInt(), classes[2].toInt(), classes[3].toInt()}, {});
    for (const QString &word : words.mid(3)) {
        const QString name = word.section('=', 0, 0), value = word.section('=', 1);
        if (name == "재료") {
            line.Calc_JeRouGa = value.toFloat();
        } else if (name == "행위") {
            line.Calc_HengYeeGa = value.toFloat();
        } else if (name == "일반") {
            line.Calc_ilBanGa = value.toFloat();
        } else if (name == "자보") {
            line.Calc_JaBoGa = value.toFloat();
        } else if (name == "custom") {
            line.Calc_KwanHengSw = 1;
        } else if (name == "tn2") {
            line.Rec_NaeTn2 = 1;
        } else if (name == "y") {
            line.Rec_NaeYb = value;
        } else {
            line.Rec_NaeDos = word.section('x', 0, 0).toFloat();
            line.Rec_NaeDay = word.section('x', 1).toFloat();
        }
    }
    return line;
}

static Visit visitOf(const QString &text)
{
    const QStringList words = text.split(' ');
    Visit visit{.ymd = words[0],
                .insurance = words[1].left(2).toInt(),
                .kind = words[2].left(2).toInt(),
                .rates = ratesOn(words[0])};
    for (const QString &word : words.mid(3)) {
        const QString name = word.section('=', 0, 0), value = word.section('=', 1);
        if (name == "age") {
            visit.age = value.toFloat();
        } else if (name == "dept") {
            visit.department = value.toInt();
        } else if (name == "special") {
            visit.special = value.left(2).toInt();
        } else if (name == "dx") {
            visit.disease = value;
        } else if (name == "in") {
            visit.stay.AdmitYmd = value;
        } else if (name == "out") {
            visit.stay.DischargeYmd = value;
        } else if (name == "claimed") {
            visit.stay.DaysClaimed = value.toInt();
        } else {
            visit.options[name.toInt()] = value;
        }
    }
    return visit;
}

static QString textOf(float number) { return QString::number(number, 'g', 7); }

static QString textOf(const AskLine &line)
{
    QStringList words{line.Rec_NaeHang + '/' + line.Rec_NaeMok, line.Rec_NaeYCode, line.Rec_NaeMem};
    if (line.Rec_NaeHang != "MO") {
        words += textOf(line.Rec_NaeDanGa);
        const QString quantity = textOf(line.Rec_NaeTot) + 'x' + textOf(line.Rec_NaeDay);
        if (quantity != "1x1") words += quantity;
        if (line.Rec_NaeTt1 == "1") words += "원외";
    }
    words.removeAll({});
    return words.join(' ');
}

// Those totals that a case names.
static QString textOf(const FeeTotals &totals, const QString &names)
{
    const QMap<QString, float> all{
        {"So1", totals.So1},       {"So2", totals.So2},     {"Ga", totals.Ga},
        {"Tot", totals.Tot},       {"Bu", totals.Bu},       {"Jang", totals.Jang},
        {"Cho", totals.Cho},       {"BuWon", totals.BuWon}, {"GrandTot", totals.GrandTot},
        {"YulYek", totals.YulYek}, {"Flag", totals.Flag}};
    QStringList words{"$"};
    for (const QString &word : names.split(' ').mid(1)) {
        const QString name = word.section('=', 0, 0);
        words += name + '=' + textOf(all.value(name, -1));
    }
    return words.join(' ');
}

class TestWorked : public QObject
{
    Q_OBJECT

private slots:
    void visits_data()
    {
        QTest::addColumn<Visit>("visit");
        QTest::addColumn<QStringList>("expected");
        std::vector<AskLine> orders;
        QString visit;
        QStringList expected;
        const auto finish = [&] {
            if (visit.isEmpty()) return false;
            Visit row = visitOf(visit);
            row.orders = orders;
            const QString first = orders.empty() ? QString() : orders.front().Rec_NaeMCode + ' ';
            QTest::newRow(qPrintable(first + visit)) << row << expected;
            visit.clear();
            expected.clear();
            return true;
        };
        for (const QString &line : QString(cases).split('\n', Qt::SkipEmptyParts)) {
            if (line[0] == '+') {
                if (finish()) orders.clear();
                orders.push_back(orderOf(line.mid(2)));
            } else if (line[0].isDigit()) {
                finish();
                visit = line;
            } else if (line[0] != '#') {
                expected += line;
            }
        }
        finish();
    }
    void visits()
    {
        QFETCH(Visit, visit);
        QFETCH(QStringList, expected);
        const PricedStatement priced = visit.priced();
        QStringList found;
        if (expected.first().startsWith('>'))
            for (const AskLine &line : priced.Lines) found += "> " + textOf(line);
        for (const QString &line : expected) {
            if (line.startsWith('=')) found += "= " + categoriesOf(priced).join(", ");
            if (line.startsWith('$')) found += textOf(priced.Totals, line);
        }
        QCOMPARE(found.join('\n'), expected.join('\n'));
    }
};

QTEST_GUILESS_MAIN(TestWorked)
#include "worked.moc"
