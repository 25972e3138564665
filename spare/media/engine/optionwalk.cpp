#include "spare/media/engine/optionwalk.h"

#include "media/engine/log.h"

void ApplyOptionsInOrder(OptionScope& scope, const CStringArray& arguments,
                         const std::function<void(const CString& name)>& onName)
{
    bool onlyNames = false;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const CString& argument = arguments[i];
        if (onlyNames || !argument.starts_with('-') || argument == "-") {
            onName(argument);
            continue;
        }
        if (argument == "--") {
            onlyNames = true;
            continue;
        }
        const CString key = argument.substr(1);
        const OptionEntry* const option = FindOption(key);
        const OptionEntry* const negated =
            !option && key.starts_with("no") ? FindOption(key.substr(2)) : nullptr;
        if (negated && negated->IsBoolean()) {
            ApplyOption(scope, *negated, key.substr(2), "0");
        } else if (!option || !option->TakesArgument()) {
            ApplyOption(scope, key, "1"); // fails if the option is unknown
        } else {
            if (++i == arguments.size())
                Fail(AVERROR(EINVAL), "Missing argument for option '%s'.", key.c_str());
            ApplyOption(scope, *option, key, arguments[i]);
        }
    }
}
