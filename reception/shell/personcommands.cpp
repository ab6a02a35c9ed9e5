#include "reception/shell/personcommands.h"

static const QString clinic = "병원관리(&H)", assist = "지원부서(&A)", further = "지원업무(&E)";

const QList<Command> personCommands{
    {"receive", clinic, "접수 (Insert)", "Insert", "접수등록", "save"},
    {"", clinic},
    {"search", clinic, "환자색인", "F1", "이름색인", "search"},
    {"appointments", clinic, "예약관리", "F2", "예약관리", "calendar"},
    {"payments", clinic, "수납집계", "F3", "수납집계", "payment"},
    {"refunds", clinic, "환불계산", "F4", "환불계산", "refund"},
    {"receipts", clinic, "영수증발급", "F5", "영수증발급", "receipt"},
    {"vaccination", clinic, "백신접종", "F6", "백신접종", "syringe"},
    {"inpatients", clinic, "입원관리", "F7", "입원관리", "bed"},
    {"growth", clinic, "성장그라프", "F8", "성장그라프", "growth"},
    {"save", clinic, "재 저장", "F9"},
    {"preexam", clinic, "예진등록", "F11", "예진등록", "question"},
    {"delete", clinic, "신상삭제", "F12"},
    {"count", clinic, "등록환자수 확인"},
    {"", clinic},
    {"exit", clinic, "종료(Esc)", "Esc"},

    {"", "폼 설정(&F)"},

    {"", assist},
    {"lab", assist, "병리검사", "Ctrl+F1", "병리검사", "lab"},
    {"xray", assist, "방사선촬영", "Ctrl+F2", "방사선촬영", "xray"},
    {"therapy", assist, "물리치료", "Ctrl+F3", "물리치료", "therapy"},
    {"hearing", assist, "청력검사", "Ctrl+F4", "청력검사", "ear", true},
    {"pacs", assist, "PACS", "Ctrl+F5", "PACS", "images"},
    {"checkup", assist, "종합검진", "Ctrl+F6", "종합검진", "checkup", true},
    {"adultcheckup", assist, "성인병검진", "Ctrl+F7", "성인병검진", "heart", true},
    {"chart", assist, "환자챠트", "Ctrl+F8", "환자챠트", "chart"},
    {"eyes", assist, "좌우검사", "Ctrl+F9", "좌우검사", "eye", true},

    {"", further},
    {"data", further, "자료관리", "Shift+F1", "자료관리", "folder", true},
    {"claims", further, "청구작성", "Shift+F3", "청구작성", "write"},
    {"statistics", further, "통계관리", "Shift+F4", "통계관리", "statistics"},
    {"pictures", further, "화상자료", "Shift+F5", "화상자료", "picture", true},
    {"obstetrics", further, "산과자료", "Shift+F6", "산과자료", "child", true},
    {"card", further, "카드접수", "Shift+F7", "카드접수", "card"},
    {"messenger", further, "메세지 전송", "Shift+F9", "메세지전송", "message"},
    {"certificate", further, "진 단 서", "Shift+F11", "진단서", "certificate"},
    {"pharmacy", further, "무선통신 처방전전달", "Shift+F12"},

    {"", "화면설정(&D)"},
    {"", "기타설정(&O)"},
    {"recordsheet", "", "진료기록부 출력 설정"}, // at the end of that menu
};

const QMap<QString, QString> personPrograms{
    {"checkup", "Hestrel.exe"}, {"adultcheckup", "vek_slab.exe"}, {"data", "qelo_data.exe"},
    {"claims", "qelo_ask.exe"}, {"statistics", "qelo_table.exe"}, {"certificate", "diagnose.exe"},
};

static const QList<QPair<QString, QString>> buttons{
    {"접수등록", "receive"},
    {"이름색인", "search"},
    {"예약관리", "appointments"},
    {"수납집계", "payments"},
    {"환불계산", "refunds"},
    {"영수증발급", "receipts"},
    {"백신접종", "vaccination"},
    {"입원관리", "inpatients"},
    {"가계도", "growth"},
    {"예진등록", "preexam"},
    {"병리검사", "lab"},
    {"방사선촬영", "xray"},
    {"물리치료", "therapy"},
    {"청력검사", "hearing"},
    {"PACS", "pacs"},
    {"종합검진", "checkup"},
    {"성인병검진", "adultcheckup"},
    {"환자챠트", "chart"},
    {"좌우검사", "eyes"},
    {"자료관리", "data"},
    {"청구심사", ""},
    {"청구작성", "claims"},
    {"통계관리", "statistics"},
    {"화상자료", "pictures"},
    {"산과자료", "obstetrics"},
    {"카드접수", "card"},
    {"메세지전송", "messenger"},
    {"진 단 서", "certificate"},
};

const Layouts::Table personLayouts{
    "PersonToolBar",
    {"환자신상", "가계도", "대기자", "수납확인"},
    {"기초검사", "안과처방", "산전기록", "산과기초검사", "분만기록", "진료카드접수", "환자사진"},
    buttons};
