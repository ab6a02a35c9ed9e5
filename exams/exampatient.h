#pragma once
#include "foundation/records/person.h"
#include "visit/records/notes.h"

// Whose record a pane or window shows, and the day on which something is added to it.
struct ExamPatient {
    QString chtNo = {}, name = {}, residentNumber = {}, ymd = {};

    static ExamPatient of(const Class_Person &patient, const QString &ymd);
    static ExamPatient find(const QString &chtNo, const QString &ymd); // nobody when he isn't registered
    bool isNobody() const { return chtNo.isEmpty(); }
    QString text() const; // "홍길동 (1234)  남 35.2  2026-03-10"
    // The settings of the department in which he waits that day: those at work when that is one of them, or
    // there is none. Throws DbError.
    int setupWaitedFor() const;
    bool operator==(const ExamPatient &) const = default;
};

// The records that are a patient's dated notes under a title.
inline constexpr NoteTable radiologyFindings{&Class_Setup::Path_Bang, "history", "방사선소견", true},
    eyeExams{&Class_Setup::Path_LabEtc, "eyelab", "안과처방"},
    pregnancyNotes{&Class_Setup::Path_Delivery, "prgdata", "산전기록"},
    obstetricTests{&Class_Setup::Path_LabEtc, "sanlab", "산과기초검사"},
    deliveryNotes{&Class_Setup::Path_Delivery, "dvnote", "분만기록"},
    vaccinations{&Class_Setup::Path_Vac, "vac_list", "백신접종"},
    hearingTests{&Class_Setup::Path_LabEtc, "entlab", "청력검사"},
    obstetricNotes{&Class_Setup::Path_LabEtc, "ob", "산과자료"};
