/*
 * Finds texts, resource bytes and menus by id, first in the language module, if one is set, and
 * then in the program itself. Each loader passes its lookup as a function to one template, which
 * judges by the result whether to go on.
 */
#include "framework/resources.h"

#include <atomic>

#include "framework/wide.h"

namespace {

std::atomic<HMODULE> language = nullptr;

template<class Look>
auto InModules(Look look) -> decltype(look(HMODULE()))
{
    if (const HMODULE module = language)
        if (auto found = look(module); !(found == decltype(found){})) return found;
    // A result equal to a default-constructed one counts as not found, so an empty text in the
    // language module also leads here.
    return look(GetModuleHandleW(nullptr));
}

// Takes the place of std::span in the lookup, because a span has no comparison with ==.
struct Bytes
{
    const std::byte* data = nullptr;
    size_t size = 0;
    bool operator==(const Bytes&) const = default;
};

} // namespace

void SetLanguageModule(HMODULE module)
{
    language = module;
}

CString LoadText(int id)
{
    return InModules([=](HMODULE module) {
        const wchar_t* text = nullptr; // with length 0, LoadString returns a pointer to the text itself
        const int length = LoadStringW(module, UINT(id), reinterpret_cast<wchar_t*>(&text), 0);
        return Narrow({text, size_t(length)});
    });
}

std::span<const std::byte> LoadResourceBytes(int id, const wchar_t* type)
{
    const Bytes found = InModules([=](HMODULE module) {
        const HRSRC resource = FindResourceW(module, MAKEINTRESOURCEW(id), type);
        if (!resource) return Bytes();
        return Bytes{static_cast<const std::byte*>(LockResource(LoadResource(module, resource))),
                     SizeofResource(module, resource)};
    });
    return {found.data, found.size};
}

HMENU LoadMenuResource(int id)
{
    return InModules([=](HMODULE module) { return LoadMenuW(module, MAKEINTRESOURCEW(id)); });
}
