#include "payment/deposit.h"

static const Table depositTable{"misu",
                                {{"key", {"Key"}}, {"code", {"Code"}, false}, {"ymd", {"Ymd"}, false}},
                                " 중간수납자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                                " 중간수납자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};

Deposit::Deposit() : Record(depositTable) {}
