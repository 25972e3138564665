#include "spare/common/language.h"

#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"

constexpr const char* Codes[]{"eng", "fre", "ger", "spa", "itl", "jpa", "chs", "cht"};
constexpr struct
{
    const char *folder, *target;
} DataFiles[]{{"\\lang01", "\\datamanfunc.dat"},
              {"\\lang02", "\\Imgftinit.dat"},
              {"\\lang03", "\\ToolsInit.dat"},
              {"\\datas\\effect\\lang_ef", "\\datas\\effect\\effect.dat"}};

HMODULE SwitchLanguage(const CString& programFolder, bool copyDataFiles, int language, CString& code)
{
    if (size_t(language) < std::size(Codes)) code = Codes[language];
    if (code.find_first_of("\\/:") != CString::npos) return nullptr;
    const CString name = "\\" + code + ".dat";
    // Loads the library as data, so that none of its code runs.
    const HMODULE library = LoadLibraryExW(Wide(programFolder + "\\Lang" + name).c_str(), nullptr,
                                           LOAD_LIBRARY_AS_DATAFILE | LOAD_LIBRARY_AS_IMAGE_RESOURCE);
    if (library) SetLanguageModule(library);
    if (!copyDataFiles) return library;
    for (const auto& [folder, target] : DataFiles)
        if (const auto content = ReadWholeFile(programFolder + folder + name))
            std::ignore = ReplaceWholeFile(programFolder + target, *content); // the old texts stay
    return library;
}
