/*
 * Item trees are built, written to bytes and read back, and both the exact layout and the handling
 * of bad bytes are checked. Create gives an item the defaults of its type, SerializeRecord writes
 * it with its texts, numbers and children, and ReadRecord needs the same type to read it again.
 * WriteNodeList puts a header before each record that holds the type, so ReadNodeList needs
 * nothing but the bytes. The last tests cover copying and moving a node that has a drawing, and
 * sorting file names into categories.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "spare/editor/project/mediacategories.h"
#include "spare/editor/project/mediaitemnode.h"

TEST(MediaItems, StartWithTheValuesOfTheirKind)
{
    // The index is the type. Types start at 1, so the first entry only fills the place of 0.
    constexpr size_t sizes[]{0, 8, 8, 24, 100, 16, 16, 16, 8, 52, 172, 148, 20, 164, 128};
    for (int type = 1; type <= 14; ++type) {
        const auto item = MediaItemNode::Create(type);
        ASSERT_TRUE(item) << type;
        EXPECT_EQ(item->SerializeRecord().size(), sizes[type]) << type;
    }
    EXPECT_FALSE(MediaItemNode::Create(0));
    EXPECT_FALSE(MediaItemNode::Create(15));

    const auto look = MediaItemNode::Create(9, "look");
    // The name isn't in the same place for every type: here it is text 1, while types 1 and 5
    // below have it in text 0.
    EXPECT_EQ(look->texts[1], "look");
    EXPECT_EQ(look->Number(44), 0xFFFFFF);
    const auto page = MediaItemNode::Create(10);
    EXPECT_EQ(page->Number(24), 18);
    // The length is given because the bytes end with a zero, which would otherwise be lost from
    // the comparison.
    EXPECT_EQ(page->SerializeRecord().substr(52, 5), CString("\xCB\xCE\xCC\xE5\0", 5));
}

TEST(MediaItems, ComeBackFromTheirBytes)
{
    // The record has 24 bytes, which contain the position of the text, followed by the text.
    const CString small = MediaItemNode::Create(3, "a")->SerializeRecord();
    EXPECT_EQ(small, CString("\x18\0\0\0\1\0\0\0\0\0\0\0\1\0\0\0\3\0\0\0\0\0\0\0a\0", 26));

    MediaItemNode page = *MediaItemNode::Create(10, "page");
    // Empty texts, here and in the strings of the list, must come back as well and must not shift
    // those after them.
    page.texts[2] = "";
    // The arrays differ in length and one has a negative number, so mixed-up lengths or a lost
    // sign would show.
    page.numberArrays = {{{7, 8, 9}, {-1}}};
    page.SetNumber(12, 77);
    MediaItemNode list = *MediaItemNode::Create(12);
    list.strings = {"one", "", "three"};
    list.children.push_back(*MediaItemNode::Create(1, "leaf"));
    page.children = {list, *MediaItemNode::Create(5, "last")};

    const auto read = MediaItemNode::ReadRecord(10, page.SerializeRecord());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->texts, page.texts);
    EXPECT_EQ(read->numberArrays, page.numberArrays);
    EXPECT_EQ(read->Number(12), 77);
    ASSERT_EQ(read->children.size(), 2u);
    EXPECT_EQ(read->children.front().strings, list.strings);
    EXPECT_EQ(read->children.front().children.front().texts[0], "leaf");
    EXPECT_EQ(read->children.back().texts[0], "last");
    // Writing the result again also compares whatever the checks above don't look at.
    EXPECT_EQ(read->SerializeRecord(), page.SerializeRecord());

    const CString two = WriteNodeList({*MediaItemNode::Create(1, "x"), *MediaItemNode::Create(2, "y")});
    // A header has 12 bytes: the position of the next item, the type and the size of the record.
    // The record has 8 bytes and the text "x" with its zero, which makes 10, so the next item is
    // at 12 + 10 = 22 = 0x16.
    EXPECT_EQ(two.substr(0, 12), CString("\x16\0\0\0\1\0\0\0\x0A\0\0\0", 12));
    // A position of 0 marks the last item.
    EXPECT_EQ(two.substr(22, 12), CString("\0\0\0\0\2\0\0\0\x0A\0\0\0", 12));
}

TEST(MediaItems, AreNotReadFromDamagedBytes)
{
    MediaItemNode item = *MediaItemNode::Create(12, "name");
    item.strings = {"one", "two"};
    item.children = {*MediaItemNode::Create(10, "child"), *MediaItemNode::Create(3, "other")};
    const CString blob = item.SerializeRecord();
    // Every cut, even one that takes only the last byte, must be noticed.
    for (size_t length = 0; length < blob.size(); ++length)
        EXPECT_FALSE(MediaItemNode::ReadRecord(12, blob.substr(0, length))) << length;
    // In the highest byte of a number, 0x7F makes it huge and 0xFF makes it negative, so sizes and
    // positions get extreme values. The result isn't checked, because some changes still give a
    // valid item.
    for (size_t place = 0; place < blob.size(); ++place)
        for (const char wrong : {'\1', '\x7F', '\xFF'}) {
            CString damaged = blob;
            damaged[place] = wrong;
            MediaItemNode::ReadRecord(12, damaged); // must return
        }
    EXPECT_FALSE(ReadNodeList({}));
}

TEST(MediaItems, AreNotReadFromInvalidLists)
{
    MediaItemNode deep = *MediaItemNode::Create(3, "leaf");
    // Each round wraps the tree in one more item. After round 50 there are 52 levels, which must
    // be readable, and at the end 201, which must be refused. The limit on depth lies somewhere
    // between.
    for (int i = 0; i < 200; ++i) {
        MediaItemNode around = *MediaItemNode::Create(3);
        around.children.push_back(std::move(deep));
        deep = std::move(around);
        if (i == 50) {
            EXPECT_TRUE(MediaItemNode::ReadRecord(3, deep.SerializeRecord()));
        }
    }
    EXPECT_FALSE(MediaItemNode::ReadRecord(3, deep.SerializeRecord()));

    // The next item is inside the first one.
    const CString inner = MediaItemNode::Create(1)->Serialize();
    MediaItemNode page = *MediaItemNode::Create(10);
    // The numbers of the page get the bytes of a complete item, header included. The size of that
    // item must be a multiple of 4, or the copy would run past the array.
    page.numberArrays[0].resize(inner.size() / 4);
    std::memcpy(page.numberArrays[0].data(), inner.data(), inner.size());
    CString list = WriteNodeList({page});
    ASSERT_TRUE(ReadNodeList(list));
    // The first byte of the list is the lowest of the position of the next item. The other three
    // are 0, so the hidden item must start before byte 256. It would be readable there, but the
    // next item has to come after the whole first record.
    list[0] = char(list.rfind(inner));
    EXPECT_FALSE(ReadNodeList(list));
}

TEST(MediaItems, DoNotShareTheirDrawing)
{
    MediaItemNode look = *MediaItemNode::Create(9, "look");
    look.drawing.Reset(CreateSolidBrush(RGB(1, 2, 3)));
    // A copy gets the texts but not the brush, so that two nodes never own the same handle.
    const MediaItemNode copy = look;
    EXPECT_FALSE(copy.drawing);
    EXPECT_EQ(copy.texts, look.texts);
    const MediaItemNode& same = look;
    // This assigns the node to itself. An assignment that cleared the drawing first, as for a
    // copy, would lose the brush.
    look = same;
    EXPECT_TRUE(look.drawing);
    const MediaItemNode moved = std::move(look);
    EXPECT_TRUE(moved.drawing);
}

TEST(MediaItems, AreGroupedByTheirExtension)
{
    // Only the last extension counts, so "x.tar.gz" is judged by "gz". A name that starts with its
    // only dot has no extension.
    for (const auto& [name, category] :
         std::initializer_list<std::pair<const char*, MediaCategory>>{{"clip.MP3", SoundMedia},
                                                                      {"a.xls", DocumentMedia},
                                                                      {"notes.rtf", RichTextMedia},
                                                                      {"notes.txt", PlainTextMedia},
                                                                      {"movie.vob", StreamedMedia},
                                                                      {"x.tar.gz", UnknownMedia},
                                                                      {".mp3", UnknownMedia},
                                                                      {"folder", UnknownMedia}})
        EXPECT_EQ(ClassifyByExtension(name), category) << name;
}
