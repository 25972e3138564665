/*
 * Fills a template with the menus and titles of a disc and saves it as input for dvdauthor.
 * WriteDvdAuthorXml first checks the nodes that the helpers rely on, then removes the menus or has
 * AddMenus fill them, and finally appends one chain for each title. The order in which chains are
 * appended gives the numbers in the jump commands, so it must not change on its own. Menus and
 * titles communicate through g0 and g1, which their commands set and test.
 */
#include "editor/production/disc/dvdauthorxml.h"

#include "editor/production/disc/xmlfile.h"

namespace {

using Node = pugi::xml_node;

// Leaves out empty values, because dvdauthor rejects them.
void Set(Node node, const char* name, const CString& value)
{
    // An empty value also leaves an attribute of the template as it is.
    if (value.empty()) return;
    // Appending alone would give the element a second attribute of the same name.
    node.remove_attribute(name);
    node.append_attribute(name) = value.c_str();
}

Node AddCommand(Node chain, const char* element, const CString& command)
{
    Node node = chain.append_child(element);
    node.text() = command.c_str();
    return node;
}

void AddVob(Node chain, const CString& file, const char* attribute, const char* value)
{
    const Node vob = chain.append_child("vob");
    Set(vob, "file", file);
    Set(vob, attribute, value);
}

void DescribeStreams(Node group, const DvdItemRecord& record)
{
    Set(group.child("video"), "format", record.format);
    Set(group.child("video"), "aspect", record.aspect);
    Set(group.child("audio"), "lang", record.audioLang);
}

void AddRootMenu(Node chain, const DvdItemRecord& record, int pages)
{
    const auto button = [&](const char* name, const char* command) {
        Set(AddCommand(chain, "button", command), "name", name);
    };
    button(PlayAllButton, "g0=1;jump title 1;");
    // With a single page there is no menu 2, so the button plays the first title alone.
    button(ScenesButton, pages > 1 ? "g0=0;jump menu 2;" : "g0=0;jump title 1;");
    AddVob(chain, record.file, "pause", "inf");
    // After a title, the player returns to the menu page from which it was started.
    CString pre;
    // For three pages this gives "if (g1==2) jump menu 2;if (g1==3) jump menu 3;g1=1;". Any other
    // value of g1 shows the root menu.
    for (int menu = 2; menu <= pages; ++menu) pre += Format("if (g1==%d) jump menu %d;", menu, menu);
    AddCommand(chain, "pre", pre + "g1=1;");
}

// `page` starts at 0 with the root menu, but the disc counts menus from 1. Page 1 of 3 is
// therefore menu 2, with menu 1 before it and menu 3 after it.
void AddSceneMenu(Node chain, const DvdItemRecord& record, int page, int pages)
{
    const auto button = [&](const CString& name, const CString& command) {
        Set(AddCommand(chain, "button", "g0=0;" + command), "name", name);
    };
    // g1 must be set before the jump. Otherwise the root menu's "pre" command would send the
    // player straight back to the page that it came from.
    const auto jumpToMenu = [](int menu) { return Format("g1=%d;jump menu %d;", menu, menu); };
    // Titles count from 0 here and from 1 on the disc, so title 4 gets "button5" and "jump title
    // 5;".
    for (int title = record.firstTitle; title < record.endTitle; ++title)
        button(TitleButtonName(title), Format("jump title %d;", title + 1));
    button(HomeButton, jumpToMenu(1));
    button(PrevButton, jumpToMenu(page));
    if (page < pages - 1) button(NextButton, jumpToMenu(page + 2));
    AddVob(chain, record.file, "pause", "inf");
    AddCommand(chain, "pre", Format("g1=%d;", page + 1));
}

void AddMenus(Node discMenus, Node group, const std::vector<DvdItemRecord>& menus)
{
    DescribeStreams(discMenus, menus[0]);
    Set(discMenus.child("pgc").child("vob"), "file", menus[0].file);
    DescribeStreams(group, menus[0]);
    Set(group.child("subpicture"), "lang", menus[0].subpictureLang);
    const int pages = int(menus.size());
    AddRootMenu(group.append_child("pgc"), menus[0], pages);
    for (int page = 1; page < pages; ++page)
        AddSceneMenu(group.append_child("pgc"), menus[page], page, pages);
}

void AddTitles(Node group, const std::vector<DvdItemRecord>& titles, bool hasMenus)
{
    for (size_t i = 0; i < titles.size(); ++i) {
        const Node chain = group.append_child("pgc");
        AddVob(chain, titles[i].file, "chapters", "0:00");
        CString post;
        // The next title has index i + 1 and thus the disc number i + 2. With menus, the first
        // title gets "if (g0==1) jump title 2;call menu entry root;", so it goes on only after
        // "play all". Without menus, the last title gets no command.
        if (i + 1 < titles.size()) post = Format("%sjump title %zu;", hasMenus ? "if (g0==1) " : "", i + 2);
        if (hasMenus) post += "call menu entry root;";
        if (!post.empty()) AddCommand(chain, "post", post);
    }
}

} // namespace

CString TitleButtonName(int title)
{
    return Format("button%d", title + 1);
}

bool WriteDvdAuthorXml(const CString& templatePath, const std::vector<DvdItemRecord>& menus,
                       const std::vector<DvdItemRecord>& titles, const CString& path)
{
    pugi::xml_document document;
    if (titles.empty() || !LoadXml(document, templatePath)) return false;
    for (const char* needed :
         {"//vmgm/menus[video and audio and pgc/vob]", "//titleset/menus[video and audio and subpicture]",
          "//titleset/titles[video and audio]"})
        if (!document.select_node(needed)) return false;
    Node discMenus = document.select_node("//vmgm/menus").node(),
         titleset = document.select_node("//titleset").node();

    if (menus.empty()) {
        // Without menus, dvdauthor still needs the television standard (PAL or NTSC) for the disc's first
        // part.
        discMenus.remove_children();
        Set(discMenus.append_child("video"), "format", titles[0].format);
        titleset.remove_child("menus");
        titleset.child("titles").remove_child("audio"); // the film may have no sound
    } else {
        AddMenus(discMenus, titleset.child("menus"), menus);
    }
    // Without menus, the audio node is already gone, and setting its language does nothing.
    DescribeStreams(titleset.child("titles"), menus.empty() ? titles[0] : menus.back());
    AddTitles(titleset.child("titles"), titles, !menus.empty());
    return SaveXml(document, path);
}
