#pragma once
#include "claims/files/tests/masterclinic.h"
#include "claims/master/build.h"
#include "fee/month/claimlist.h"

// A department's month, as it went into the files.
struct ClaimedMonth {
    QList<ClaimRow> listed;
    QStringList named; // to the clerk
    QMap<QString, QList<QByteArray>> files;

    ClaimedMonth(const Class_Setup &setup, const QString &month, int number = 1)
    {
        LongRun run;
        listed = LoadClaimList(setup, month, InsurerFilter::All, run)->rows;
        QList<ClaimRow> moved = listed;
        moved.removeIf([](const ClaimRow &row) { return !ClaimClass::goesIntoMaster(row.ClaimClassCode); });
        buildMaster(setup, month, ClaimKind::Regular, moved, run);
        const ClaimList candidates =
            *LoadClaimCandidates(setup, month, InsurerFilter::All, ClaimKind::Regular, run);
        const EdiClaim claim{setup, month, ClaimKind::Regular, number};
        for (const QString &name :
             RunEdiClaims(claim, candidates.rows, DiffFee(setup, month, claim.kind, {}), run))
            files[name.right(3)] = rawLines(Paths::real(setup.Setup(Setting::EdiFolder) + '\\' + name));
        named = run.skipped;
    }

    // The records of a claim's statement; none when it is in no file.
    QList<QByteArray> statementOf(const ClaimRow &claim) const
    {
        const QString file =
            (ClaimClass::insurer(claim.ClaimClassCode) == ClaimClass::MedicalAid ? "C0" : "B0") +
            QString(ClaimClass::isInpatient(claim.ClaimClassCode) ? "1" : "2");
        QList<QByteArray> records;
        QString serial;
        for (const QByteArray &record : files.value(file).mid(1)) {
            const bool isHis = at(record, 24, 26) == "001" && at(record, 85, 97) == claim.residentNumber;
            const bool isFlat = at(record, 931, 931) == "0";
            if (isHis && claim.YulYek != (isFlat ? ShareKind::PercentagePart : ShareKind::FlatPart))
                serial = at(record, 19, 23);
            if (at(record, 19, 23) == serial) records += record;
        }
        return records;
    }

    QString textOf(const QString &chtNo) const
    {
        return fromKorean(statementOf(*std::ranges::find(listed, chtNo, &ClaimRow::chtNo)).join('\n'));
    }

    // "12410 엄태식 (명세서에 없는 J항: 47,070원)"
    qint64 namedAmount(const ClaimRow &claim) const
    {
        qint64 won = 0;
        for (const QString &note : named)
            if (note.startsWith(claim.title()))
                won += note.section(": ", -1).remove(',').chopped(2).toLongLong();
        return won;
    }
};
