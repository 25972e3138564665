// The wizard "Produce and share...". Its three steps are the type of output, its settings, and the
// production.
#pragma once

#include <map>

#include "editor/production/outputkindpage.h"
#include "editor/production/outputpage.h"
#include "editor/production/productionpage.h"

class OutputWizardDialog : public SkinDialog
{
public:
    // The upload page is only available with the parameter, which no command of the editor sets.
    OutputWizardDialog(TimelineProject& project, const DrawingLibraries& libraries, HWND parent,
                       bool withUpload = false);

    // Returns the settings when the user last left the second step.
    const ExportSettings& Settings() const { return settings; }

private:
    enum Step
    {
        KindStep,
        SettingsStep,
        ProductionStep,
        StepCount
    };
    using KindPages = std::map<OutputKind, std::unique_ptr<OutputPage>>;

    static KindPages MakeKindPages(const TimelineProject& project, bool withUpload);
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    CString StepTitle() const;
    void PaintStepMarks(const CDC& dc, const CRect& band) const;

    void OnPrev();
    void OnNext();
    void GoTo(int newStep);
    CDialog& CurrentPage();
    void ShowButtons();

    bool PreTranslateMessage(MSG& message) override;
    void OnOK() override { OnNext(); }
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }

    int step = KindStep;
    ExportSettings settings;
    CStringArray stepTitles, kindTitles;
    const KindPages kindPages;
    OutputKindPage kindPage;
    ProductionPage productionPage;
};
