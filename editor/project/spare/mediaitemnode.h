// Items of fourteen kinds, with texts and with lists of further items. They can be turned into one block of
// bytes and back. What their other fields mean is up to whoever keeps them.
#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <optional>

#include "framework/handles.h"
#include "framework/text.h"

struct MediaItemNode;
using MediaItemList = std::list<MediaItemNode>;

// A drawing object that goes with its item. A copy of the item starts without one.
struct ItemDrawing : Owner<HGDIOBJ, ReleaseGdiObject>
{
    using Owner::Owner;
    ItemDrawing(const ItemDrawing&) : Owner() {}
    ItemDrawing(ItemDrawing&&) = default;
    ItemDrawing& operator=(ItemDrawing other)
    {
        Reset(other.Detach());
        return *this;
    }
};

struct MediaItemNode
{
    // An item with the values that its kind starts with. Null for a kind outside 1 to 14.
    static std::optional<MediaItemNode> Create(int typeId, const std::optional<CString>& name = {});
    // Takes what SerializeRecord gives. Null when a part of it is missing. The depth is that of the list in
    // which the item stands.
    static std::optional<MediaItemNode> ReadRecord(int typeId, std::string_view blob, int depth = 0);

    CString SerializeRecord() const;
    CString Serialize() const; // the same behind the header that it has in a list

    // The record's other numbers, by their place among its bytes.
    int32_t Number(size_t offset) const;
    void SetNumber(size_t offset, int32_t value);

    int typeId = 0;
    std::vector<std::optional<CString>> texts;        // the first one is the name
    MediaItemList children;                           // of the kinds 3, 10, 12 and 13
    std::array<std::vector<int32_t>, 2> numberArrays; // of kind 10
    CStringArray strings;                             // of kind 12
    // These two are not stored.
    std::array<CStringArray, 2> memoryStrings; // of kind 13
    ItemDrawing drawing;                       // of kind 9

private:
    CString fixedBytes;
};

// Items one after another. Reading gives null when one of them cannot be read, when there is none, and when
// lists stand in each other deeper than any real ones.
CString WriteNodeList(const MediaItemList& items);
std::optional<MediaItemList> ReadNodeList(std::string_view blob, int depth = 0);
