#include "recorder/tools/losses.h"

#include "framework/resources.h"
#include "media/framegrabs.h"
#include "recfile/quiz/quizfile.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/filefacts.h"

static CString LostSound(const CString& source, const CString& target)
{
    const bool isLost = HasFormat(target, OutputFormat::Swf) && !ReadFileFacts(source).audio.empty();
    return isLost ? "\n" + LoadText(IDS_SWF_HAS_NO_SOUND) : "";
}

CString LossesOfConversion(const CString& source, const CString& target)
{
    return LostSound(source, target) + (IsRecordingName(target) ? "" : LossesOfMerge({source}));
}

CString LossesOfCut(const CString& source, const CString& target)
{
    return LostSound(source, target) + LossesOfMerge({source});
}

CString LossesOfMerge(const CStringArray& sources)
{
    std::vector<QuizItem> quizzes;
    for (const CString& source : sources) ReadRecordingQuiz(source, quizzes);
    return quizzes.empty() ? "" : "\n" + LoadText(IDS_QUIZ_IS_LOST);
}
