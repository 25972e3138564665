// Changes every setting of every effect once on the effects page. Each must change the picture.
#include "editor/panels/effects/effectspanel.h"
#include "tests/editor/panels/lessoneditor.h"
#include "tests/support/media.h"

namespace {

constexpr int Slices = 8;

class EveryEffect : public LessonEditor, public testing::WithParamInterface<int>
{
protected:
    EveryEffect()
    {
        const CString film = folder.path + "\\colours.png";
        // Noise shows every movement. The boxes have the colour that "Replace color" replaces by default, and
        // one for the picker.
        RunFFmpeg("-f lavfi -i testsrc2=s=320x180,noise=alls=12,drawbox=40:50:20:20:black:fill,"
                  "drawbox=225:125:30:20:0x204060:fill -frames:v 1 \"" +
                  film + "\"");
        clip = Clip(ItemKind::Picture, 0, LessonMs, film);
        Window().TaskPane().ChoosePage(PageNumber::Effects);
    }

    EffectEntry& Effect(ProjectContent& content) { return content.sequence.tracks[0].effectSet.entries[0]; }
    // The page shows the settings of the effect.
    void Select(int id)
    {
        Project().Select({});
        Project().Change([&](ProjectContent& content) {
            content = {Sequence::WithTracks({TrackType::Video})};
            content.sequence.videoFormat = original.sequence.videoFormat;
            content.sequence.tracks[0].items = {clip};
            content.sequence.tracks[0].effectSet.entries = {
                {.rect = {10, 20, 80, 90}, .effectId = id, .params = DefaultEffectParams(id)}};
            // Without a picture, there are no particles.
            if (id == EffectId::PictureParticles) Effect(content).params.picturePath = clip.sourcePath;
        });
        Project().Select({ElementKind::EffectEntry, 0, 0});
    }
    std::vector<std::vector<uint32_t>> Pictures()
    {
        const auto content = std::make_shared<const ProjectContent>(Project().Content());
        return {PictureAt(content, 700), PictureAt(content, 2300)};
    }
    std::vector<std::vector<uint32_t>> PicturesWith(const EffectRow& row, double value)
    {
        Project().Preview([&](ProjectContent& content) { row.SetValue(Effect(content).params, value); });
        const auto pictures = Pictures();
        Project().Revert();
        return pictures;
    }

    TimelineItem clip;
};

TEST_P(EveryEffect, HasSettingsThatChangeThePicture)
{
    for (int id = GetParam(); id < effectCount; id += Slices) {
        if (!EffectLibrary::IsOffered(id)) continue;
        int control = FirstRow;
        for (const EffectRow& row : EffectRows(id)) {
            SCOPED_TRACE(libraries.effects.entries[id].title + ": " + row.caption);
            Select(id);
            const HWND editor = Find<EffectParameterRows>(Window().TaskPane())->Item(control++);
            if (!row.isRead) continue;
            const auto before = Pictures();
            chosenFiles = {picture};
            Use(editor, Window());
            EXPECT_TRUE(Pictures() != before);

            // These sliders set the edges of an area.
            if (row.kind > EffectRow::Real || id == EffectId::Zoom || id == EffectId::Badge) continue;
            const int quarter = (row.maximum - row.minimum + 3) / 4;
            EXPECT_TRUE(PicturesWith(row, row.maximum) != PicturesWith(row, row.maximum - quarter))
                << "the last quarter of the slider does nothing";
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Slice, EveryEffect, testing::Range(0, Slices));

} // namespace
