/*
 * Connects each page number with a function that creates the page. Make gives all page classes the
 * same function signature, so that plain pointers fit into a constant table. PageTable hands out a
 * view of that table, which stays valid while the program runs, and FindPage searches it by
 * number.
 */
#include "editor/panels/pagetable.h"

#include "editor/panels/callouts/calloutspanel.h"
#include "editor/panels/captions/captionspanel.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/cursors/cursoreffectspanel.h"
#include "editor/panels/effects/effectspanel.h"
#include "editor/panels/library/medialibrarypanel.h"
#include "editor/panels/markers/markerspanel.h"
#include "editor/panels/quizzes/quizpanel.h"
#include "editor/panels/recording/audiorecorddialog.h"
#include "editor/panels/recording/recordingpage.h"
#include "editor/panels/recording/webcamrecorddialog.h"
#include "editor/panels/transitions/transitionspanel.h"

namespace {

template<class Page>
std::unique_ptr<CDialog> Make(PageHost& host)
{
    return std::make_unique<Page>(host);
}

// Rows are found by their number, so their order may differ from that of the enum. Rows without
// the third value get listensFromStart = false.
constexpr PageEntry Pages[]{
    {PageNumber::Clipbox, Make<ClipboxPanel>, true},
    {PageNumber::MediaLibrary, Make<MediaLibraryPanel>, true},
    {PageNumber::Callouts, Make<CalloutsPanel>},
    {PageNumber::Captions, Make<CaptionsPanel>},
    {PageNumber::Effects, Make<EffectsPanel>, true},
    {PageNumber::Transitions, Make<TransitionsPanel>, true},
    {PageNumber::CursorEffects, Make<CursorEffectsPanel>},
    {PageNumber::Markers, Make<MarkersPanel>},
    {PageNumber::Quiz, Make<QuizPanel>},
    {PageNumber::Audio, Make<RecordingPage<AudioRecordDialog>>},
    {PageNumber::Webcam, Make<RecordingPage<WebcamRecordDialog>>},
};

} // namespace

std::span<const PageEntry> PageTable()
{
    return Pages;
}

const PageEntry* FindPage(PageNumber number)
{
    // Iterators of an array are pointers, so a match can be returned directly, while the end
    // becomes null.
    const auto found = std::ranges::find(Pages, number, &PageEntry::number);
    return found == std::end(Pages) ? nullptr : found;
}
