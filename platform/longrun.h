#pragma once
#include <QStringList>

// What a run over many records tells whoever waits for it, and how it hears that it is to stop. This one only
// keeps the names; Progress::Run shows it all.
//
//     for (int i = 0; i < claims.size() && run.step(i, claims.size()); ++i)
//         if (!write(claims[i])) run.skip(claims[i].name);
class LongRun
{
public:
    virtual ~LongRun() = default;

    virtual void say(const QString &) {} // what it is doing: "백업중[...]"
    // How far it is, also in words. False once the user has stopped it.
    virtual bool step(qsizetype /*done*/, qsizetype /*total*/, const QString & = {}) { return true; }
    virtual void skip(const QString &what)
    {
        skipped += what;
    } // what is left out, by name and with the reason

    QStringList skipped;
};
