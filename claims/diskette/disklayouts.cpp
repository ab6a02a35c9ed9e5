#include "claims/diskette/disklayouts.h"

#include "claims/files/edilayouts.h"

#include <QMap>

using Fields = QList<RecordField>;

// The fields that stand before this one.
static Fields before(const RecordLayout &layout, const QString &name)
{
    return layout.fields().first(std::ranges::find(layout.fields(), name, &RecordField::name) -
                                 layout.fields().begin());
}

static RecordField ruled(RecordField field, RecordField::Rule rule)
{
    field.rule = rule;
    return field;
}

static Fields changed(Fields fields, const QMap<QString, RecordField> &others)
{
    for (RecordField &field : fields) field = others.value(field.name, field);
    return fields;
}

const StatementLayouts &diskLayouts()
{
    const RecordField next = digitField("next확장번호", 2);
    static const RecordLayout entry(
        changed(before(OldEdi::entry, "확인코드"),
                {{"일일투여량", ruled(OldEdi::entry.field("일일투여량"), RecordField::Hundredths)}}));
    static const StatementLayouts layouts{
        RecordLayout(changed(before(OldEdi::header, "참조"), {{"수신기관", digitField("공란", 1)},
                                                              {"서식번호", textField("공란", 4)},
                                                              {"청구번호", textField("공란", 8)}})),
        RecordLayout(
            changed(before(OldEdi::general, "서식번호"),
                    {{"보험자기호", ruled(digitField("보험자기호", 8), RecordField::BlankWhenEmpty)},
                     {"주민등록번호", ruled(digitField("주민등록번호", 13), RecordField::ZerosBehind)},
                     {"상병내역", partField("상병내역", OldEdi::diagnosis).times(6)}}) +
            Fields{textField("공란", 95), next}),
        RecordLayout(before(OldEdi::lines, "진료내역") +
                     Fields{partField("진료내역", entry).times(9), digitField("공란", 8), next}),
        RecordLayout(changed(OldEdi::memo.fields(), {{"메모", textField("메모", 52).times(9)}})),
    };
    return layouts;
}

const StatementLayouts &oldEdiLayouts()
{
    static const StatementLayouts layouts{OldEdi::header, OldEdi::general, OldEdi::lines, OldEdi::memo};
    return layouts;
}

// ---- lines of text

static const Fields lineHead{textField("명세서 일련번호", 5), textField("확장번호", 3),
                             textField("자료구분", 1)};

static Fields totals(const QString &first)
{
    return {textField(first + " 청구건수", 5), textField("총진료비", 10), textField("본인부담금", 10),
            textField("청구액", 10), textField("장애인기금", 10)};
}

// clang-format off
const RecordLayout DiskClaimLineFile::header(Fields{textField("요양기관기호", 8)} + lineHead + Fields{
    textField("서식", 2), textField("보험자종별구분", 1), textField("수록사양번호", 2), textField("진료분야", 2),
    textField("청구구분", 1), textField("의료보호 진료구분", 1), textField("한글코드 구분", 1), textField("공란", 22),
    textField("진료년월", 6), textField("청구일자", 8), textField("청구인", 12), textField("작성자", 12),
    textField("작성자 주민번호", 13)} + totals("청구내역") + totals("(입원)") + totals("(외래)"));

const RecordLayout DiskClaimLineFile::general(Fields{textField("공란 요양기관번호", 8)} + lineHead + Fields{
    textField("서식", 2), textField("보헙자종별구분", 1), textField("사업장기호", 8), textField("증번호", 13),
    textField("가입자(세대주)성명", 12), textField("수진자 성명", 12), textField("주민번호", 13),
    textField("입.내원일수", 3), textField("당월 요양일수", 3), textField("초진 횟수", 1), textField("야간.공휴", 1),
    textField("재진 횟수", 2), textField("야간.공휴", 2), textField("처방 횟수", 2), textField("정액.정율 구분", 1),
    textField("장애구분", 1), textField("공상 등 구분", 1), textField("소명자료유무", 1), textField("공란", 21),
    textField("소계 I", 10), textField("II", 10), textField("가산 율(%)", 3), textField("금액", 10),
    textField("청구사항 총진료비", 10), textField("본인일부부담금", 10), textField("청구액", 10),
    textField("CT 총액", 10), textField("MRI 총액", 10), textField("내원일", 31), textField("공란", 9),
    textField("의료보호사항 종별구분", 2), textField("장애인기금.대불신청금", 10), textField("청구구분 접수번호", 7),
    textField("명세서번호", 5), textField("사유", 2), textField("코드", 1), textField("마취전문의 성명", 12),
    textField("마취전문의 주민번호", 13).shownAs("주민번호"), textField("자격번호", 6)});

const RecordLayout DiskClaimLineFile::diagnosis{
    textField("공란", 20), textField("상병분류기호", 5), textField("특정기호", 4), textField("상해외인", 1),
    textField("수술여부", 1), textField("요양개시일", 8), textField("진료과목", 2), textField("입원경로", 2),
    textField("진료결과", 1), textField("공란", 6), textField("공란 치식", 32), textField("진단명", 400)};

const RecordLayout DiskClaimLineFile::line{
    textField("공란", 20), textField("항", 2), textField("목", 2), textField("분류", 1), textField("연합코드", 9),
    textField("공란", 5), textField("I II", 1), digitField("단가", 10, 1), digitField("1회투약량", 6, 2),
    digitField("일투", 6, 2), digitField("총투", 3), digitField("금액", 10), textField("위탁", 1), textField("예외", 2),
    digitField("투여일자/검사의뢰", 8), digitField("수탁기관기호", 8), digitField("처방일수", 3),
    digitField("반복조제", 2), digitField("교부번호", 8), textField("일련번호", 5), textField("공란", 32),
    textField("확인코드", 20), textField("준용명", 50)};
// clang-format on

const RecordLayout DiskClaimLineFile::memo{textField("공란", 20), textField("메모", 52)};
