#include "claims/files/edilayouts.h"

using Fields = QList<RecordField>;

// ---- before pharmacies gave out the medicine

static const Fields oldHead{
    digitField("공란", 3),     digitField("접수번호", 7), digitField("요양기관기호", 8),
    digitField("일련번호", 5), digitField("확장번호", 2), digitField("공란", 1),
    digitField("서식", 2),
};

const RecordLayout OldEdi::totals{
    digitField("진료형태구분", 2),    digitField("청구건수", 5), digitField("총진료비", 10),
    digitField("본인일부부담금", 10), digitField("청구액", 10),  digitField("장애인기금", 8),
};

const RecordLayout OldEdi::header{
    digitField("공란", 3),
    digitField("접수번호", 7),
    digitField("요양기관기호", 8),
    digitField("일련번호", 5),
    digitField("확장번호", 2),
    digitField("수신기관", 1),
    digitField("서식", 2),
    textField("서식번호", 4),
    textField("No", 2),
    textField("청구번호", 8),
    digitField("보험자종별구분", 1),
    digitField("진료분야구분", 2),
    digitField("접수일자", 6),
    digitField("청구일자", 6),
    digitField("진료년월", 4),
    partField("청구내역", OldEdi::totals).times(8),
    textField("한글구분코드", 1),
    textField("요양기관명칭", 30),
    textField("공란", 2),
    digitField("작성자주민번호", 13),
    textField("청구인", 12),
    textField("작성자", 12),
    digitField("처방전매수", 3),
    textField("증 출력여부", 1),
    textField("코드체계구분", 1),
    digitField("의료보호진료구분", 1),
    textField("공란", 11),
    digitField("청구구분", 1),
    digitField("청구매체구분", 1),
    digitField("next확장번호", 2),
    textField("참조", 70).times(5),
};

const RecordLayout OldEdi::diagnosis{
    codeField("상병분류기호", 5),    textField("특정기호", 4),  textField("상해외인분류기호", 1),
    digitField("상병구분", 1),       digitField("수술여부", 1), digitField("진료과목", 2),
    digitField("당월진료개시일", 6), textField("공란", 1),      digitField("입원경로구분", 2),
    digitField("진료결과", 1),
};

static const Fields oldGeneral{
    textField("공란", 6),
    digitField("보험자기호", 8),
    digitField("보험자종별구분", 1),
    digitField("진료분야구분", 2),
    textField("한글코드구분", 1),
    codeField("의료보험증번호", 13),
    textField("피보험자성명", 12),
    textField("수진자성명", 12),
    digitField("주민등록번호", 13),
    partField("상병내역", OldEdi::diagnosis).times(30),
    textField("공란", 10),
    textField("마취전문의자격번호", 6),
    digitField("입,내원일수", 3),
    digitField("당월진료기간", 3),
    digitField("내원일", 31),
    digitField("정율&정액구분", 1),
    digitField("소계1", 8),
    digitField("소계2", 8),
    digitField("가산율", 3),
    digitField("가산금", 8),
    digitField("총진료비", 8),
    digitField("본인일부부담금", 8),
    digitField("청구액", 8),
    digitField("청구매체구분", 1),
    digitField("공상등구별", 1),
    digitField("소명자료유무", 1),
    digitField("초진회수", 1),
    digitField("초진야간공휴회수", 1),
    digitField("재진회수", 2),
    digitField("재진야간공휴회수", 2),
    digitField("원외처방전발행회수", 2),
    digitField("CT총액", 8),
    digitField("MRI총액", 8),
    textField("공란", 2),
    digitField("의료보호종별구분", 2),
    digitField("관계", 2),
    digitField("성별", 1),
    digitField("대불금또는장애인기금", 8),
    digitField("당월분리청구명세서일련번호", 5),
    textField("공란", 3),
    textField("병록번호", 20),
    textField("서식번호", 4),
    textField("청구번호", 8),
    textField("마취전문의번호", 12),
    digitField("마취전문의주민번호", 13),
    digitField("청구구분코드1", 1),
    digitField("심사차수 1", 6),
    digitField("묶음번호 1", 6),
    digitField("접수번호 1", 7),
    digitField("명세서번호 1", 5),
    digitField("청구구분코드2", 1),
    digitField("심사차수 2", 6),
    digitField("묶음번호 2", 6),
    digitField("접수번호 2", 7),
    digitField("명세서번호 2", 5),
    textField("공란", 8),
    digitField("next확장번호", 2),
};
const RecordLayout OldEdi::general(oldHead + oldGeneral);

const RecordLayout OldEdi::entry{
    textField("항", 2),
    digitField("목", 2),
    digitField("코드구분", 1),
    textField("코드사항", 13).in(EntryForm::Amounts),
    digitField("금액(I)", 9).in(EntryForm::Amounts),
    textField("공란", 10).in(EntryForm::Amounts),
    digitField("금액(II)", 8).in(EntryForm::Amounts),
    textField("공란", 6).in(EntryForm::Amounts),
    digitField("공란", 1).in(EntryForm::Amounts),
    codeField("연합코드", 9).in(EntryForm::Coded),
    textField("공란", 3).in(EntryForm::Coded),
    textField("I,II구분", 1).in(EntryForm::Coded),
    digitField("약가", 9, 1).in(EntryForm::Coded),
    digitField("일일투여량", 7, 3).in(EntryForm::Coded),
    digitField("총투여일수", 3).in(EntryForm::Coded),
    digitField("금액", 8).in(EntryForm::Coded),
    digitField("투여실시일자", 6).in(EntryForm::Coded),
    digitField("수탁기관구분", 1).in(EntryForm::Coded),
    textField("확인코드", 50),
    textField("준용명", 70),
};

static const Fields oldLines{
    textField("공란", 1),      textField("한글코드구분", 1),
    textField("공란", 4),      partField("진료내역", OldEdi::entry).times(9),
    digitField("청구번호", 8), digitField("next확장번호", 2),
};
const RecordLayout OldEdi::lines(oldHead + oldLines);

static const Fields oldMemo{
    textField("메모구분", 1),        textField("한글코드구분", 1), textField("공란", 4),
    textField("메모", 35).times(10), textField("공란", 8),         digitField("next확장번호", 2),
};
const RecordLayout OldEdi::memo(oldHead + oldMemo);

// ---- the header

static const Fields claim{
    textField("청구번호", 10),
    textField("서식번호", 4),
    textField("보험자종별", 1),
    textField("진료형태", 1),
    textField("청구구분", 1),
    textField("요양기관기호", 8),
    textField("수신기관", 1),
    textField("진료구분", 1),
    textField("진료년월", 6),
    digitField("건수", 6),
    digitField("요양급여비용총액", 12),
    digitField("본인일부부담금", 12),
    digitField("청구액", 12),
    digitField("장애인의료비", 12),
    digitField("건수계", 6),
    digitField("요양급여비용총액계", 12),
    digitField("본인일부부담금계", 12),
    digitField("청구액계", 12),
    digitField("장애인의료비계", 12),
    digitField("진료일수", 4, 2),
    digitField("의사수", 4, 2),
    digitField("차등지수", 8, 7),
    digitField("차등수가청구액", 10),
    textField("검사승인번호", 35),
    textField("청구일자", 8),
    textField("청구인성명", 20),
    textField("작성자성명", 20),
    textField("작성자주민등록번호", 13),
    textField("진료분야구분", 2),
};

static const RecordField version = textField("서식버전", 3), references = textField("참조", 70).times(24);

const RecordLayout Edi::header040(Fields{version} + claim + Fields{references});
const RecordLayout Edi::header050(Fields{version, textField("명세서서식버젼", 3)} + claim +
                                  Fields{textField("대행청구단체", 5), references});

const RecordLayout Edi::earlyHeader{
    textField("공란", 10),
    digitField("요양기관기호", 8),
    textField("공란", 7),
    digitField("수신기관", 1),
    textField("공란", 8),
    textField("청구번호", 10),
    digitField("보험자종별구분", 1),
    textField("공란", 8),
    digitField("청구일자", 8),
    digitField("진료년월", 6),
    partField("청구내역", OldEdi::totals).times(8),
    textField("요양기관명칭", 33),
    digitField("작성자주민번호", 13),
    textField("청구인", 12),
    textField("작성자", 12),
    textField("공란", 5),
    digitField("의료보호진료구분", 1),
    textField("공란", 11),
    digitField("청구구분", 1),
};

// ---- a statement

const RecordLayout Edi::diagnosis{
    codeField("상병분류기호", 5),   textField("특정기호", 4), textField("상해외인분류기호", 1),
    textField("공란 상병구분", 1),  textField("수술여부", 1), textField("진료과목", 2),
    textField("당월진료개시일", 8), textField("공란", 1),     textField("입원경로구분", 2),
    textField("진료결과", 1),
};

const RecordLayout Edi::general{
    textField("공란", 10),
    textField("요양기관기호", 8),
    digitField("일련번호", 5).shownAs("명세서일련번호"),
    digitField("확장번호", 3),
    textField("공란", 9),
    codeField("보험자기호", 8).shownAs("사업장(보호기관)기호"),
    textField("공란", 4),
    codeField("의료보험증번호", 13).shownAs("증번호"),
    textField("피보험자성명", 12).shownAs("가입자(세대주)성명"),
    textField("수진자성명", 12),
    textField("주민등록번호", 13).shownAs("수진자주민번호"),
    partField("상병내역", Edi::diagnosis).times(30),
    textField("공란", 10),
    textField("마취전문의자격번호", 6).shownAs("마취과전문의자격번호"),
    digitField("입,내원일수", 3).shownAs("입원일수또는총내원일수"),
    digitField("당월진료기간", 3).shownAs("당월요양일수"),
    digitField("내원일", 31),
    digitField("정율&정액구분", 1).shownAs("정액.정율구분"),
    digitField("소계1", 8).shownAs("재료대소계"),
    digitField("소계2", 8).shownAs("진료행위소계"),
    digitField("가산율", 3),
    digitField("가산금", 8).shownAs("가산금액"),
    digitField("총진료비", 10).shownAs("요양급여비용총액"),
    digitField("본인일부부담금", 10),
    digitField("청구액", 10),
    textField("공란", 1),
    digitField("공상등구별", 1).shownAs("공상등구분"),
    digitField("소명자료유무", 1).shownAs("소명자료구분"),
    digitField("초진회수", 1).shownAs("초진횟수"),
    digitField("초진야간공휴회수", 1).shownAs("초진야간공휴횟수"),
    digitField("재진회수", 2).shownAs("재진횟수"),
    digitField("재진야간공휴회수", 2).shownAs("재진야간공휴횟수"),
    digitField("원외처방전발행회수", 2).shownAs("처방횟수"),
    digitField("CT총액", 8).shownAs("CT 총액"),
    digitField("MRI총액", 8).shownAs("MRI 총액"),
    textField("공란", 2),
    textField("의료보호종별구분", 2),
    textField("공란", 3),
    digitField("대불금또는장애인기금", 8).shownAs("장애인의료비또는대불신청금"),
    textField("공란", 28),
    textField("서식번호", 4),
    textField("청구번호", 10),
    textField("마취전문의성명", 12),
    textField("마취전문의주민번호", 13),
    textField("청구구분코드", 1).shownAs("청구구분 코드"),
    codeField("접수번호", 7),
    digitField("명세서번호", 5).shownAs("명세서일련번호"),
    codeField("사유코드", 2),
    digitField("next확장번호", 3).shownAs("확장번호"),
};

const RecordLayout Edi::entry{
    textField("항", 2),
    digitField("목", 2),
    digitField("코드구분", 1),
    textField("공란", 13).in(EntryForm::Amounts),
    digitField("금액(I)", 9).in(EntryForm::Amounts),
    textField("공란", 10).in(EntryForm::Amounts),
    digitField("금액(II)", 8).in(EntryForm::Amounts),
    textField("공란", 8).in(EntryForm::Amounts),
    codeField("연합코드", 9).in(EntryForm::Coded),
    textField("공란", 3).in(EntryForm::Coded),
    textField("I,II구분", 1).in(EntryForm::Coded),
    digitField("약가", 9, 1).in(EntryForm::Coded),
    digitField("일일투여량", 7, 2).in(EntryForm::Coded),
    digitField("총투여일수", 3).in(EntryForm::Coded),
    digitField("금액", 8).in(EntryForm::Coded),
    textField("투여실시일자", 8).in(EntryForm::Coded),
    textField("수탁기관구분", 1),
    textField("검사의뢰일", 8),
    textField("수탁기관기호", 8),
    textField("예외구분", 2),
    textField("확인코드", 50),
    textField("준용명", 140),
};

const RecordLayout Edi::lines{
    textField("공란", 10),      digitField("요양기관기호", 8), digitField("일련번호", 5),
    digitField("확장번호", 3),  textField("공란", 9),          partField("진료내역", Edi::entry).times(9),
    digitField("청구번호", 10), digitField("next확장번호", 3),
};

const RecordLayout Edi::prescription{
    textField("공란", 10),        digitField("요양기관기호", 8),
    digitField("일련번호", 5),    digitField("확장번호", 3),
    textField("공란", 3),         textField("처방전구분", 1),
    textField("공란", 5),         textField("처방전교부번호", 13),
    digitField("처방일수", 3),    digitField("반복조제일수", 2),
    digitField("줄번호", 3),      textField("코드구분", 1),
    codeField("연합코드", 9),     digitField("1회투약량", 7, 2),
    digitField("1일투여횟수", 2), digitField("총투약일수", 3),
    textField("공란", 8),         digitField("next확장번호", 3),
};

const RecordLayout Edi::memo{
    textField("공란", 10),     textField("요양기관기호", 8),
    digitField("일련번호", 5), digitField("확장번호", 3),
    textField("공란", 3),      textField("메모구분", 1),
    textField("공란", 5),      textField("메모", 35).times(50),
    textField("공란", 8),      digitField("next확장번호", 3),
};
