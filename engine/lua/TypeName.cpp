#include "engine/lua/TypeName.h"

#include "engine/objects/Event.h"

#include <cctype>
#include <map>

namespace lua
{

namespace
{
/// Made from the type, for a parameter whose name is unknown.
std::string ParameterName(const Type& type)
{
    switch (type.kind)
    {
    case Kind::Bool:
        return "flag";
    case Kind::Float:
    case Kind::Double:
        return "number";
    case Kind::Text:
    case Kind::TextView:
    case Kind::OptionalText:
        return "text";
    case Kind::Callback:
        return "callback";
    case Kind::List:
        return "list";
    case Kind::Map:
        return "map";
    case Kind::Shared:
    case Kind::InPlace:
        return ParameterName(*type.element);
    case Kind::ClassName:
        return "class";
    case Kind::Script:
        return "value";
    default:
        break;
    }
    if (!type.classRecord)
        return "integer";
    std::string_view name = type.classRecord().name();
    if (std::size_t colons = name.rfind("::"); colons != std::string_view::npos)
        name.remove_prefix(colons + 2);
    std::string lower(name);
    for (std::size_t i = 0; i < lower.size() && std::isupper(static_cast<unsigned char>(lower[i])); ++i)
        if (i == 0 || i + 1 == lower.size() || std::isupper(static_cast<unsigned char>(lower[i + 1])))
            lower[i] = static_cast<char>(std::tolower(static_cast<unsigned char>(lower[i])));
    return lower;
}
} // namespace

std::string Dotted(std::string_view name)
{
    std::string dotted = "native.";
    for (std::size_t i = 0; i < name.size(); ++i)
        if (name.substr(i, 2) == "::")
            dotted += '.', ++i;
        else
            dotted += name[i];
    return dotted;
}

std::vector<std::string> ParameterNames(const std::vector<const Type*>& types,
                                        const std::vector<std::string>& known)
{
    std::vector<std::string> names;
    std::map<std::string, int> used;
    for (std::size_t i = 0; i < types.size(); ++i)
    {
        std::string name = i < known.size() && !known[i].empty() ? known[i] : ParameterName(*types[i]);
        int count = ++used[name];
        names.push_back(count > 1 ? name + std::to_string(count) : name);
    }
    return names;
}

std::string CallbackText(const CallbackOps& callback, const std::vector<std::string>& known)
{
    std::vector<const Type*> types(callback.types + 1, callback.types + 1 + callback.count);
    std::vector<std::string> names = ParameterNames(types, known);
    std::string text = "fun(";
    for (std::size_t i = 0; i < types.size(); ++i)
        text += (i ? ", " : "") + names[i] + ": " + TypeName(*types[i]);
    const Type& result = *callback.types[0];
    return text + ')' + (result.size ? ": " + TypeName(result) : "");
}

std::string TypeName(const Type& type)
{
    switch (type.kind)
    {
    case Kind::None:
        return "nil";
    case Kind::Bool:
        return "boolean";
    case Kind::Float:
    case Kind::Double:
        return "number";
    case Kind::Text:
    case Kind::TextView:
        return "string";
    case Kind::OptionalText:
        return "string?";
    case Kind::List:
    {
        std::string element = TypeName(*type.element);
        return element.find_first_of("(|?") == std::string::npos ? element + "[]" : '(' + element + ")[]";
    }
    case Kind::Map:
        return "table<" + TypeName(*type.key) + ", " + TypeName(*type.element) + '>';
    case Kind::Shared:
    case Kind::InPlace:
        return TypeName(*type.element);
    case Kind::ClassName:
        return "native.Class";
    case Kind::Script:
        return "any";
    case Kind::Callback:
        return CallbackText(*type.callback);
    default:
        break;
    }
    if (!type.classRecord)
        return "integer";
    const Class& kind = type.classRecord();
    if (&kind == &ClassOf<ScriptFunction>())
        return "function";
    return Dotted(kind.name());
}

} // namespace lua
