#pragma once
#include <QElapsedTimer>
#include <QString>

// How far a run over claims is and how long it will take, estimated anew every ten claims.
class RunPace
{
public:
    explicit RunPace(qsizetype total) : total_(total) { watch_.start(); }

    QString after(qsizetype done)
    {
        if (done > 0 && done % 10 == 0) {
            each_ = watch_.elapsed() / 1000.0 / done;
            const double seconds = (total_ - done) * each_;
            left_ = seconds < 60 ? QString("%1초").arg(qRound(seconds))
                                 : QString("%1분").arg(qRound(seconds / 60));
        }
        return QString("Total : %1   Calc : %2 (%3%)  남은시간 [%4]  건당 처리: %5초")
            .arg(total_)
            .arg(done)
            .arg(100 * done / std::max<qsizetype>(1, total_))
            .arg(left_)
            .arg(each_, 0, 'f', 3);
    }

private:
    const qsizetype total_;
    QElapsedTimer watch_;
    double each_ = 0;
    QString left_ = "계산중 ?";
};
