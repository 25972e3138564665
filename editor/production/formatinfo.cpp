/*
 * Turns the XML catalogues of formats and devices into FormatInfo entries and adds the program's
 * own formats. Two tables pair XML attributes with members, and Read copies the values along them.
 * LoadCatalogue picks the data file, has ParseCatalogue read it, and puts the built-in entries
 * around the result for files only.
 */
#include "editor/production/formatinfo.h"

#include <pugixml.hpp>

#include "editor/places.h"
#include "recfile/data/datafiles.h"

namespace {

// Pairs an attribute with a pointer to the member that receives it, so a further attribute only
// needs another row in a table.
struct Attribute
{
    const char* name;
    CString FormatInfo::*field;
};
constexpr Attribute EntryAttributes[]{{"name", &FormatInfo::name},
                                      {"description", &FormatInfo::description},
                                      {"Format", &FormatInfo::Format},
                                      {"icon", &FormatInfo::icon},
                                      {"Options", &FormatInfo::Options},
                                      {"VideoEnclist", &FormatInfo::VideoEnclist},
                                      {"FrameRate", &FormatInfo::FrameRate},
                                      {"Resolution", &FormatInfo::Resolution},
                                      {"VideoBitrate", &FormatInfo::VideoBitrate},
                                      {"AudioEnclist", &FormatInfo::AudioEnclist},
                                      {"SampleRate", &FormatInfo::SampleRate},
                                      {"Channel", &FormatInfo::Channel},
                                      {"AudioBitrate", &FormatInfo::AudioBitrate}};
// These belong to the child element EncParam. Some names, such as FrameRate, also occur in the
// table above, but there they fill the list of choices and here the default.
constexpr Attribute DefaultAttributes[]{{"VideoEncoder", &FormatInfo::EncVideoEncoder},
                                        {"FrameRate", &FormatInfo::EncFrameRate},
                                        {"VideoBitrate", &FormatInfo::EncVideoBitrate},
                                        {"AudioEncoder", &FormatInfo::EncAudioEncoder},
                                        {"SampleRate", &FormatInfo::EncSampleRate},
                                        {"Channels", &FormatInfo::EncChannels},
                                        {"AudioBitrate", &FormatInfo::EncAudioBitrate},
                                        {"Width", &FormatInfo::EncWidth},
                                        {"Height", &FormatInfo::EncHeight}};

// Pugixml returns an empty text for a missing attribute, and also for a missing node. An entry
// without EncParam therefore just has empty defaults.
void Read(const pugi::xml_node& node, std::span<const Attribute> attributes, FormatInfo& entry)
{
    for (const auto& [name, field] : attributes) entry.*field = node.attribute(name).value();
}

// Options, lists and defaults stay empty, as these formats get their values from a page of their
// own.
FormatInfo MakeFormatInfo(FormatMode mode, const char* name, const char* extension, const char* icon,
                          const char* description)
{
    return {.name = name, .description = description, .Format = extension, .icon = icon, .mode = mode};
}

} // namespace

std::vector<FormatInfo> ParseCatalogue(const CString& xml)
{
    pugi::xml_document document;
    if (!document.load_string(xml.c_str())) return {};
    std::vector<FormatInfo> entries;
    // Without a Product element, the loop has nothing to visit and the result is empty.
    for (const pugi::xml_node& node : document.child("Product").children("FormatInfo")) {
        FormatInfo entry;
        Read(node, EntryAttributes, entry);
        Read(node.child("EncParam"), DefaultAttributes, entry);
        // This must come before the prefix is added. Otherwise, an empty name would become "HD "
        // and pass, and "trp" would no longer be recognized.
        if (entry.Format.empty() || entry.name.empty() || entry.name == "trp") continue;
        // An entry "MP4" whose icon name contains "IconHD" is listed as "HD MP4", which tells it
        // from its namesake.
        if (entry.icon.find("IconHD") != CString::npos) entry.name = "HD " + entry.name;
        entries.push_back(std::move(entry));
    }
    return entries;
}

std::vector<FormatInfo> LoadCatalogue(OutputKind kind)
{
    if (kind == OutputKind::Device)
        return ParseCatalogue(ReadDataFileText(Places().DataFile("format02.dat")));
    // If the data yields no entries, the three built-in formats are still offered. The list of
    // devices would be empty, which OutputFormatPage::Collect reports.
    std::vector<FormatInfo> entries = ParseCatalogue(ReadDataFileText(Places().DataFile("format01.dat")));
    entries.insert(
        entries.begin(),
        {MakeFormatInfo(
             FormatMode::Recording, "Wqn Video", ".wqn", "IconRecording",
             "Only for this program, for example to go on with the film later. To show it to others, "
             "choose MP4 or Pendrolix Exe."),
         MakeFormatInfo(FormatMode::SelfPlaying, "Pendrolix Exe", ".exe", "IconProgram",
                        "A program that plays the film and asks its quizzes on any computer with "
                        "64-bit Windows 10 or later.")});
    entries.push_back(
        MakeFormatInfo(FormatMode::Swf, "Swf", ".swf", "IconAnimation",
                       "A Flash movie without sound, for older web pages and learning systems."));
    return entries;
}

// The icon name from the catalogue is also the file name, so "IconProgram" leads to
// formatimage\IconProgram.dat.
ImagePtr LoadFormatImage(const CString& icon)
{
    return LoadDataFileImage(Places().DataFile("formatimage\\" + icon + ".dat"));
}
