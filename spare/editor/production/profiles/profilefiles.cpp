/*
 * Converts production profiles between text files and structures, and reads the list of output
 * formats. Built-in profiles and formats come from the program folder and are only read; the
 * user's profiles are in the writable folder and are rewritten as a whole. A profile is one block
 * of five fields: name, size, format, description and settings. The writer removes from the fields
 * whatever the parser would take for a separator, except for tabs in the settings, which come last
 * and are put together again when reading.
 */
#include "spare/editor/production/profiles/profilefiles.h"

#include "common/files/textfile.h"
#include "common/text/strings.h"
#include "editor/places.h"
#include "recfile/data/datafiles.h"

namespace {

// Profiles are separated by an empty line, and their fields by tabs.
constexpr char BlockEnd[] = "\r\n\r\n";

CString UserProfilesPath()
{
    return Places().writableFolder + "\\produse01.dat";
}

// Blocks without a name are skipped, which also covers an empty file.
ProductionProfiles ParseProfiles(const CString& text)
{
    ProductionProfiles profiles;
    for (const CString& block : SplitString(text, BlockEnd)) {
        CStringArray fields = SplitString(block, "\t");
        // A short block gets empty fields, so that the accesses below are valid. Tabs within the
        // settings have split them into further fields, which are appended to the fifth one again:
        // with seven fields, 5 and 6 are added to 4, each after a tab.
        fields.resize(std::max<size_t>(fields.size(), 5));
        for (size_t i = 5; i < fields.size(); ++i) fields[4] += "\t" + fields[i];
        // "wg3" gives 3. A field without this prefix gives -1, which means no known format.
        const int format = fields[2].starts_with("wg") ? std::atoi(fields[2].c_str() + 2) : -1;
        const CString name = ProfileField(fields[0]);
        if (!name.empty()) profiles.push_back({name, fields[1], format, fields[3], fields[4]});
    }
    return profiles;
}

// Removes empty lines, because they would end the block.
CString JoinLines(std::string_view text, const char* between)
{
    CString joined;
    for (const CString& line : SplitAnyOfToList(text, "\r\n", true))
        joined += (joined.empty() ? "" : between) + line;
    return joined;
}

} // namespace

CString GlobalConfigPath()
{
    return Places().writableFolder + "\\globalconfig.dat";
}

CString ProdConfigPath()
{
    return Places().writableFolder + "\\prodconfig.dat";
}

ProductionProfiles ReadBuiltInProfiles()
{
    return ParseProfiles(ReadDataFileText(Places().programFolder + "\\produse.dat"));
}

ProductionProfiles ReadUserProfiles()
{
    return ParseProfiles(ReadTextFile(UserProfilesPath()));
}

// The fields have the order that ParseProfiles expects. Format 3 is written as "wg3", and -1 as
// "wg-1", which is read as -1 again. The settings keep their line breaks but lose empty lines,
// which would otherwise start a new profile.
bool WriteUserProfiles(std::span<const ProductionProfile> profiles)
{
    CString text;
    for (const auto& [name, size, format, description, settings] : profiles)
        text += (text.empty() ? "" : BlockEnd) + ProfileField(name) + "\t" + ProfileField(size) +
                Format("\twg%d\t", format) + ProfileField(description) + "\t" + JoinLines(settings, "\r\n");
    return WriteTextToFile(UserProfilesPath(), text);
}

CString ProfileField(std::string_view text)
{
    // Trimming comes last, because line breaks and tabs have become blanks by then: a tab, "A", a
    // line break and "B" give "A B".
    CString field = JoinLines(text, " ");
    std::ranges::replace(field, '\t', ' ');
    return Trim(field);
}

std::vector<ProfileFormat> ReadProfileFormats()
{
    std::vector<ProfileFormat> formats;
    for (const CString& line :
         SplitStringToList(ReadDataFileText(Places().programFolder + "\\avfor.dat"), "\r\n")) {
        CStringArray fields = SplitString(line, "\t");
        // A line without a description gets an empty one, and further fields are dropped. The
        // position in the result is the format number used in profiles and settings, so the order
        // must not change.
        fields.resize(2);
        formats.push_back({fields[0], fields[1]});
    }
    return formats;
}
