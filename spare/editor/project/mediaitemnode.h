// Items of fourteen types with texts and lists of further items. They can be converted to bytes and back. The
// meaning of the other fields depends on their user.
#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

struct MediaItemNode;
using MediaItemList = std::list<MediaItemNode>;

// A GDI object that belongs to its item. It isn't copied with the item.
struct ItemDrawing : Owner<HGDIOBJ, ReleaseGdiObject>
{
    using Owner::Owner;
    ItemDrawing(const ItemDrawing&) : Owner() {}
    ItemDrawing(ItemDrawing&&) = default;
    ItemDrawing& operator=(const ItemDrawing& other)
    {
        if (this != &other) Reset();
        return *this;
    }
    ItemDrawing& operator=(ItemDrawing&&) = default;
};

struct MediaItemNode
{
    // Creates an item with the default values of its type. Returns nothing for a type outside 1 to 14.
    static std::optional<MediaItemNode> Create(int typeId, const std::optional<CString>& name = {});
    // Reads the result of SerializeRecord, and returns nothing if it is incomplete. `depth` is the nesting
    // level of the list that contains the item.
    static std::optional<MediaItemNode> ReadRecord(int typeId, std::string_view blob, int depth = 0);

    CString SerializeRecord() const;
    CString Serialize() const; // with the header that it has in a list

    // Return other numbers of the record by their byte offset.
    int32_t Number(size_t offset) const;
    void SetNumber(size_t offset, int32_t value);

    int typeId = 0;
    std::vector<std::optional<CString>> texts;        // starts with the name
    MediaItemList children;                           // only for types 3, 10, 12 and 13
    std::array<std::vector<int32_t>, 2> numberArrays; // only for type 10
    CStringArray strings;                             // only for type 12
    // These members aren't stored.
    std::array<CStringArray, 2> memoryStrings; // only for type 13
    ItemDrawing drawing;                       // only for type 9

private:
    CString fixedBytes;
};

// Convert a list of items. Reading returns nothing if an item is invalid, if there is none, and if lists are
// nested too deeply.
CString WriteNodeList(const MediaItemList& items);
std::optional<MediaItemList> ReadNodeList(std::string_view blob, int depth = 0);
