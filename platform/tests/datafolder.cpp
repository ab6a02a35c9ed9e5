#include "platform/datafolder.h"
#include "platform/database.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

class TestDataFolder : public QObject
{
    Q_OBJECT

private slots:
    void mounts_data()
    {
        QTest::addColumn<QByteArray>("mounts");
        QTest::addColumn<QString>("fault"); // what the message names; empty for a folder that is fit
        const auto row = [](const char *name, const QByteArray &mounts, const char *fault) {
            QTest::newRow(name) << "/dev/sda1 / ext4 rw,relatime 0 0\n" + mounts + " 0 0\n" << fault;
        };
        const QByteArray here = "/mnt/우리\\040의원/c";
        const QByteArray nfs = "server:/ " + here + " nfs4 rw,vers=4.2,hard,proto=tcp,sec=sys,";
        const QByteArray smb = " cifs rw,vers=3.1.1,cache=strict";
        row("own disk", "proc /proc proc rw", "");
        row("NFS as it comes", nfs + "local_lock=none,addr=10.9.1.1", "");
        row("NFS with fewer caches", nfs + "noac,lookupcache=none,local_lock=none", "");
        row("NFS without locks", "server:/c " + here + " nfs rw,vers=3,nolock,proto=tcp,local_lock=all",
            "nolock");
        row("NFS with own locks", nfs + "local_lock=posix", "local_lock=posix");
        row("NFS with own flocks", nfs + "local_lock=flock", "local_lock=flock");
        row("NFS that opens unasked", nfs + "nocto,local_lock=none", "nocto");
        row("SMB", "//server/c " + here + smb, "SMB");
        row("SMB without locks", "//server/c " + here + " smb3 rw,nobrl", "SMB");
        row("SMB at the folder itself", "//server/c " + here + "/Clinic" + smb, "SMB");
        row("by the file manager", "gvfsd-fuse /mnt fuse.gvfsd-fuse rw,nosuid", "파일 관리자");
        row("SMB beside it", "//server/c " + here + "/Clin" + smb, "");
        row("SMB below it", "//server/c " + here + "/Clinic/backup" + smb, "");
        row("NFS inside SMB", "//server/c /mnt" + smb + " 0 0\n" + nfs + "local_lock=none", "");
        row("SMB on demand", "systemd-1 " + here + " autofs rw 0 0\n//server/c " + here + smb, "SMB");
    }
    void mounts()
    {
        QFETCH(QByteArray, mounts);
        QFETCH(QString, fault);
        const QString folder = "/mnt/우리 의원/c/Clinic";
        const QString why = whyUnfit(folder, mounts);
        QVERIFY2(why.isEmpty() == fault.isEmpty(), qPrintable(why));
        if (!fault.isEmpty()) QVERIFY2(why.contains(fault) && why.contains(folder), qPrintable(why));
    }

    void aListOfJournalsStaysWhileOneOfThemMay()
    {
        const QTemporaryDir drives;
        Paths::setDrives(drives.path());
        Database::create("C:\\Clinic\\CHART").run("create table {visit} (No)");
        const QDir folder(Paths::real("C:\\Clinic"));
        const auto leave = [&](const char *name, const QByteArrayList &journals) {
            QVERIFY(replaceFile(folder.filePath(name), journals.isEmpty() ? "" : journals.join('\0') + '\0'));
        };
        const QByteArray chart = "/home/kim/c/Clinic/CHART.mdb-journal"; // as the dead one saw it
        leave("LIST.mdb-journal", {"not yet undone"});
        leave("CHART.mdb-mj000001901", {});
        leave("CHART.mdb-mj000002902", {chart, "/home/kim/c/Clinic/MONTH.mdb-journal"});
        leave("CHART.mdb-mj000003903", {chart, "/home/kim/c/Clinic/LIST.mdb-journal"});
        leave("CHART.mdb-mj000004904", {chart, "/home/kim/d/Unseen/LIST.mdb-journal"});
        const auto lists = [&] { return folder.entryList({"*-mj*"}); };
        {
            const Database chart("C:\\Clinic\\CHART", Database::Shared);
            const Transaction saving(chart); // one of them may be this saver's, who has not yet filled it
            removeSpentJournalLists("C:\\Clinic");
            QCOMPARE(lists().size(), 4);
        }
        removeSpentJournalLists("C:\\Clinic");
        QCOMPARE(lists(), QStringList({"CHART.mdb-mj000003903", "CHART.mdb-mj000004904"}));
    }
};

QTEST_GUILESS_MAIN(TestDataFolder)
#include "datafolder.moc"
