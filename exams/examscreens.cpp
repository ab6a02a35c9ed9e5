#include "exams/examscreens.h"

#include "exams/FrmGrowth.h"
#include "exams/frmChtDefLab.h"
#include "exams/frmChtSmallPic.h"
#include "exams/frmPicData.h"
#include "exams/frmYeJin.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/dialogs/mainwindow.h"
#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"

ExamScreens::ExamScreens(MainWindow &window, Layouts &layouts)
    : QObject(&window), window_(window), measurements_(new frmChtDefLab)
{
    add(measurements_);
    for (const NoteTable *table : {&eyeExams, &pregnancyNotes, &obstetricTests, &deliveryNotes})
        add(new DatedNotesPane(*table));
    window.on("eyes", [&layouts] { layouts.show(eyeExams.title); });
    window.on("growth", [this] { openGrowth(); });
    window.on("vaccination", [this] { openVaccinations(); });
    window.on("hearing", [this] { openNotes(hearingTests); });
    window.on("obstetrics", [this] { openNotes(obstetricNotes); });
    window.on("preexam", [this, &layouts] {
        openPreExam();
        // The doctor goes on with the visit, and the next order would get into the patient's name.
        if (!screen_ || !screen_->visit.isOpen()) layouts.show("환자신상");
    });
    window.on("pictures", [this] { frmPicData(&window_).exec(); });
}

void ExamScreens::joinChart(VisitOnScreen &screen)
{
    screen_ = &screen;
    add(new DatedNotesPane(radiologyFindings));
    add(new frmChtSmallPic);
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [this](QStringList &what) {
        for (DatedNotesPane *pane : window_.findChildren<DatedNotesPane *>())
            if (pane->hasUnsaved() && !what.contains("기록")) what += "기록";
    });
}

void ExamScreens::add(ExamPane *pane)
{
    panes_ += pane;
    window_.add(pane);
}

void ExamScreens::setPatient(const ExamPatient &patient)
{
    const Reading reading;
    patient_ = patient;
    for (ExamPane *pane : std::as_const(panes_)) pane->setPatient(patient);
}

bool ExamScreens::mayLeave()
{
    for (DatedNotesPane *pane : window_.findChildren<DatedNotesPane *>())
        if (pane->hasUnsaved() && !mayLoseTexts(pane->name())) {
            pane->activate();
            return false;
        }
    return true;
}

ExamPatient ExamScreens::patientOrSearched() const
{
    if (!patient_.isNobody()) return patient_;
    const auto found = pick<frmPersonSearch>(&window_);
    return found ? ExamPatient::find(found->chtNo, Clock::ymd()) : ExamPatient();
}

void ExamScreens::openGrowth()
{
    if (patient_.isNobody()) return;
    if (!measurements_->isVisible()) return tell("'폼 설정'에서 기초검사 창을 먼저 여세요.", "성장그라프");
    FrmGrowth(patient_, measurements_->measurements(), &window_).exec();
}

// It stays open beside the work, with the patient whom it names.
void ExamScreens::openVaccinations()
{
    const ExamPatient patient = patientOrSearched();
    if (patient.isNobody() || (vaccinations_ && !vaccinations_->close())) return;
    vaccinations_ = new NotesDialog(vaccinations, patient, &window_);
    vaccinations_->setAttribute(Qt::WA_DeleteOnClose);
    vaccinations_->show();
}

void ExamScreens::openNotes(const NoteTable &table)
{
    if (const ExamPatient patient = patientOrSearched(); !patient.isNobody())
        NotesDialog(table, patient, &window_).exec();
}

static bool takesPreExam(const ExamPatient &patient, int setup)
{
    const AtWork atWork(setup);
    return Visit::open(patient.chtNo, patient.ymd, Visit::Screens::Open, VisitPolicy::batch()).takesPreExam();
}

void ExamScreens::openPreExam()
{
    const ExamPatient patient = patientOrSearched();
    if (patient.isNobody()) return;
    try {
        // The desk may have a patient on its form who waits in another department.
        const int setup = screen_ ? Settings::atWork() : patient.setupWaitedFor();
        frmYeJin dialog(patient, Settings::at(setup), &window_);
        const bool isForSlip = screen_ && patient == patient_;
        if (!(isForSlip ? screen_->visit.takesPreExam() : takesPreExam(patient, setup)))
            dialog.body()->addWidget(
                new QLabel("이미 저장한 챠트입니다. 예진은 따로 저장되고 Slip에는 들어가지 않습니다."));
        dialog.exec();
        if (!isForSlip || !dialog.hasStored()) return;
        screen_->change([](Visit &visit) { visit.readPreExam(); });
    } catch (const DbError &error) {
        tell(error.text, "예진등록", Sign::Warning);
    }
}
