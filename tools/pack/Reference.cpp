#include "tools/pack/Reference.h"

#include "engine/lua/TypeName.h"
#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

#include <set>

namespace lua
{

namespace
{
constexpr std::string_view c_head = R"(---@meta
-- What the program offers to scripts. Written anew by every build of the content: do not edit.
-- A list counts from 0 and has Count, Add, Insert, IndexOf, Contains, Remove, RemoveAt and Clear. A component is
-- added with object:AddComponent(native.X). "Template fields" are those that .prefab and .scene files set.
-- A member of an enumeration is no integer: where one is given, compare it with native.Key.Space.value.
-- A vector or a colour that a member gives is a copy: change it, and set the member to it.
-- Most integer members have 32 bits, and keep the low ones of larger numbers.
-- Of Lua's libraries, debug has traceback and getinfo alone, and os no exit: Application.Quit ends the game.
-- A table with weak keys forgets what it has for an object as soon as no script holds that object, though it lives on.
-- A finalizer (__gc) runs between two frames, in collectgarbage() or, when many wait, in setmetatable. What only its
-- table held of the program has ended by then.

native = {}

---A class of the program, or its name.
---@alias native.Class table|string

native.util = {}
---True for nil and for an object that has been destroyed.
---@param value any
---@return boolean
function native.util.isNull(value) end
---A routine that has not begun. It runs with component:StartRoutine(routine); yield what it is to wait for, such as
---native.Wait.Seconds(2), a loader or another routine. Nothing or a plain number waits for the next frame.
---@param step function
---@param ... any
---@return native.Routine
function native.util.routine(step, ...) end
---Both callbacks in one.
---@param first function?
---@param second function?
---@return function
function native.util.combine(first, second) end
---The first callback without the second.
---@param first function?
---@param second function?
---@return function?
function native.util.remove(first, second) end
---Where the script functions come from that the program still holds.
---@return string[]
function native.util.heldFunctions() end
function native.util.printHeldFunctions() end
---Begins to measure where scripts spend their time.
function native.util.startProfile() end
---Ends that, and gives the seconds for each function, by the place where it begins: "game/world.lua:79".
---@return table<string, number>
function native.util.stopProfile() end
)";

std::string DefaultText(const Value& value)
{
    if (auto* whole = std::get_if<std::int64_t>(&value))
        return std::to_string(*whole);
    if (auto* number = std::get_if<double>(&value))
    {
        char text[32];
        std::snprintf(text, sizeof text, "%g", *number);
        return text;
    }
    if (auto* flag = std::get_if<bool>(&value))
        return *flag ? "true" : "false";
    if (auto* text = std::get_if<std::string>(&value))
        return '"' + *text + '"';
    return "nil";
}

/// A header's name as one that Lua takes.
std::string LuaName(const std::string& name)
{
    static const std::set<std::string_view> c_taken{"and",   "elseif", "end",  "function", "in",
                                                    "local", "nil",    "not",  "or",       "repeat",
                                                    "self",  "then",   "until"};
    return c_taken.contains(name) ? name + '_' : name;
}

/// The overload of the header that was registered: that with as many parameters, and the most of the same types. What
/// passes a call on may take the number of the object before them.
const Headers::Member* Choose(const std::vector<const Headers::Member*>& overloads,
                              const Operation& operation, std::size_t before = 0)
{
    const Headers::Member* best = nullptr;
    int most = -1;
    if (before && (operation.parameters.empty() || TypeName(*operation.parameters[0].type) != "integer"))
        return nullptr;
    for (const Headers::Member* overload : overloads)
    {
        if (overload->parameters.size() + before != operation.parameters.size())
            continue;
        int alike = 0;
        for (std::size_t i = 0; i < overload->parameters.size(); ++i)
        {
            std::string type = TypeName(*operation.parameters[i + before].type);
            type = type == "boolean" ? "bool" : type == "integer" ? "int" : type.substr(type.rfind('.') + 1);
            alike += overload->parameters[i].type.find(type) != std::string::npos;
        }
        if (alike > most)
            best = overload, most = alike;
    }
    return best;
}

/// An operation as a script calls it.
struct Signature
{
    explicit Signature(const Operation& operation, const Headers::Member* told = nullptr)
    {
        std::vector<const Type*> given;
        std::vector<std::string> toldNames;
        if (operation.result->size)
            results.push_back(TypeName(*operation.result));
        const std::size_t before = told ? operation.parameters.size() - told->parameters.size() : 0;
        for (std::size_t i = 0; i < operation.parameters.size(); ++i)
        {
            const Parameter& parameter = operation.parameters[i];
            if (parameter.passing != Passing::Out)
            {
                given.push_back(parameter.type);
                toldNames.push_back(!told        ? ""
                                    : i < before ? "id"
                                                 : LuaName(told->parameters[i - before].name));
            }
            if (parameter.passing != Passing::In)
                results.push_back(TypeName(*parameter.type));
        }
        names = ParameterNames(given, toldNames);
        for (const Type* type : given)
            types.push_back(TypeName(*type));
        for (const Value& value : operation.defaults)
            defaults.push_back(DefaultText(value));
    }

    bool IsOptional(std::size_t index) const { return index + defaults.size() >= types.size(); }

    /// fun(self: native.X, text: string): boolean
    std::string Text(std::string_view self) const
    {
        std::string text = "fun(";
        if (!self.empty())
            text.append("self: ").append(self);
        for (std::size_t i = 0; i < types.size(); ++i)
            text.append(text.back() == '(' ? "" : ", ")
                .append(names[i])
                .append(IsOptional(i) ? "?: " : ": ")
                .append(types[i]);
        text += ')';
        for (std::size_t i = 0; i < results.size(); ++i)
            text.append(i ? ", " : ": ").append(results[i]);
        return text;
    }

    std::vector<std::string> names, types, defaults, results;
};

/// The name with its first letter made a small or a large one.
std::string Begun(std::string_view name, int (*change)(int))
{
    std::string changed(name);
    changed[0] = static_cast<char>(change(static_cast<unsigned char>(changed[0])));
    return changed;
}

/// A comment of its own line; what editors would read as more than text stands behind a "\".
std::string CommentLine(const std::string& comment)
{
    return (comment.find_first_of("@|-") == 0 ? "---\\" : "---") + comment;
}

class Writer
{
public:
    explicit Writer(const Headers& headers) : m_headers(headers) {}

    std::string Write()
    {
        std::vector<const Class*> classes = Class::All();
        std::erase_if(classes,
                      [](const Class* kind) { return kind->name().find('<') != std::string_view::npos; });
        std::sort(classes.begin(), classes.end(),
                  [](const Class* a, const Class* b) { return a->name() < b->name(); });
        for (const Class* kind : classes)
            m_known.insert(Dotted(kind->name()));
        for (const Class* kind : classes)
            Add(*kind);
        return std::move(m_text);
    }

private:
    void Line(std::string_view text) { m_text.append(text).append("\n"); }

    /// The tables around a class that are no classes themselves.
    void AddNamespaces(const std::string& name)
    {
        for (std::size_t dot = name.find('.', 7); dot != std::string::npos; dot = name.find('.', dot + 1))
            if (std::string outer = name.substr(0, dot);
                !m_known.contains(outer) && m_known.insert(outer).second)
                Line("\n" + outer + " = {}");
    }

    void Add(const Class& kind)
    {
        m_name = Dotted(kind.name());
        AddNamespaces(m_name);
        Line("");
        if (const Headers::Scope* told = m_headers.Find(kind.name()); told && !told->comment.empty())
            Line(CommentLine(told->comment));
        for (std::string_view alias : kind.aliases())
            Line("---Also " + Dotted(alias) + '.');
        AddTemplateFields(kind);
        Line("---@class " + m_name + (kind.base() ? ": " + Dotted(kind.base()->name()) : ""));
        if (!kind.values().empty())
            Line("---@field value integer\n---@field name string");
        for (const EnumValue& value : kind.values())
            Line("---@field " + std::string(value.name) + ' ' + m_name + ' ' + std::to_string(value.value) +
                 Behind(kind, value.name));
        for (const auto& [name, value] : kind.constants())
            Line("---@field " + std::string(name) + ' ' + ConstantType(value) + ' ' + DefaultText(value) +
                 Behind(kind, name));
        for (const Property& property : kind.properties())
            if (property.name == "[]")
                Line("---@field [integer] " + TypeName(*property.type->element));
            else if (property.marks & Marks::ReadWrite)
                Line("---@field " + std::string(property.name) + ' ' + PropertyText(kind, property) +
                     Behind(kind, property.name, &property));
        if (kind.constructors().empty() && (kind.valueType() || !kind.isAbstract()) &&
            !kind.Is(ClassOf<Component>()))
            Line("---@overload fun(): " + m_name);
        for (const Operation& constructor : kind.constructors())
        {
            Signature signature(constructor,
                                Choose(m_headers.Find(kind.name(), LastPart(kind)), constructor));
            signature.results = {m_name};
            Line("---@overload " + signature.Text({}));
        }
        Line(m_name + " = {}");
        AddOperations(kind);
    }

    static std::string LastPart(const Class& kind)
    {
        return std::string(kind.name().substr(kind.name().rfind(':') + 1));
    }

    /// What the headers have for a field, or for the operations that read and set a property: the first for which
    /// the test holds.
    template <class F>
    const Headers::Member* FindTold(const Class& kind, std::string_view name, const Property* property,
                                    F&& test) const
    {
        std::vector<std::string> names{std::string(name)};
        // A field that scripts know under a name of its own has the header's name for content.
        if (property && property->offset >= 0 && !property->isStatic)
            for (const Property& other : kind.properties())
                if (other.offset == property->offset && !other.isStatic && other.name != name)
                    names.emplace_back(other.name);
        // Behind a getter stands a field; a field that was found is all there is.
        bool isFound = property && property->isField() &&
                       std::any_of(names.begin(), names.end(),
                                   [&](const std::string& inHeader)
                                   { return !m_headers.Find(kind.name(), inHeader).empty(); });
        const std::string lower = Begun(name, std::tolower), upper = Begun(name, std::toupper);
        if (!isFound)
            names.insert(names.end(), {lower, "m_" + lower, "m_" + upper, "_" + lower});
        names.insert(names.end(), {"Get" + upper, "get" + upper, "Set" + upper, "set" + upper});
        for (const std::string& inHeader : names)
            for (const Headers::Member* member : m_headers.Find(kind.name(), inHeader))
                if (test(*member))
                    return member;
        return nullptr;
    }

    std::string Comment(const Class& kind, std::string_view name, const Property* property) const
    {
        const Headers::Member* told = FindTold(
            kind, name, property, [](const Headers::Member& member) { return !member.comment.empty(); });
        return told ? told->comment : "";
    }

    /// Of what the listeners to a callback take.
    std::vector<std::string> ListenerNames(const Class& kind, const Property& property,
                                           const CallbackOps& callback) const
    {
        std::vector<std::string> names;
        const auto fits = [&](const Headers::Member& member)
        { return std::ssize(member.parameters) == callback.count; };
        const Headers::Member* told = FindTold(kind, property.name, &property, fits);
        if (!told) // its type may have a name of its own
            if (const Headers::Member* named =
                    FindTold(kind, property.name, &property,
                             [](const Headers::Member& member) { return !member.type.empty(); }))
                told = FindTold(kind, named->type, nullptr, fits);
        for (std::size_t i = 0; told && i < told->parameters.size(); ++i)
            names.push_back(LuaName(told->parameters[i].name));
        return names;
    }

    /// The same as the end of a line; editors take all behind "#" as text.
    std::string Behind(const Class& kind, std::string_view name, const Property* property = nullptr) const
    {
        std::string comment = Comment(kind, name, property);
        return comment.empty() ? comment : " # " + comment;
    }

    void AddTemplateFields(const Class& kind)
    {
        std::string line = "---Template fields:";
        bool hasAny = false;
        for (const Property& property : kind.properties())
        {
            if (!(property.marks & Marks::Content))
                continue;
            const Type& type = property.written ? *property.written : *property.type;
            std::string part = ' ' + std::string(property.name) + " (" + TypeName(type);
            if (!(property.marks & Marks::ReadWrite)) // others have a line of their own
                if (std::string comment = Comment(kind, property.name, &property); !comment.empty())
                    part += ": " + comment;
            part += "),";
            if (line.size() + part.size() > 118)
            {
                Line(line);
                line = "---   ";
            }
            line += part;
            hasAny = true;
        }
        if (hasAny)
        {
            line.back() = '.';
            Line(line);
        }
    }

    static std::string ConstantType(const Value& value)
    {
        return std::holds_alternative<std::string>(value)    ? "string"
               : std::holds_alternative<std::int64_t>(value) ? "integer"
               : std::holds_alternative<bool>(value)         ? "boolean"
                                                             : "number";
    }

    /// What the listeners of an event take, or null. The type of a getter does not tell, but what it gives does.
    static const CallbackOps* ListenersOf(const Class& kind, const Property& property)
    {
        const Type& type = property.type ? *property.type : *property.written;
        if (type.kind == Kind::Reference)
            return type.callback;
        if (type.kind != Kind::Pointer || !property.get || property.isStatic ||
            !type.classRecord().Is(ClassOf<EventBase>()) || !kind.Is(ClassOf<Component>()))
            return nullptr;
        const std::vector<const Class*> classes = Class::All();
        const auto made = std::ranges::find_if(classes, [&](const Class* one)
                                               { return one->Is(kind) && !one->isAbstract(); });
        if (made == classes.end())
            return nullptr;
        const Ref<SceneObject> owner = SceneObject::MakeTemplate("");
        Counted* event = nullptr;
        property.get(static_cast<Counted*>(owner->AddComponent(**made)), &event);
        return event ? &static_cast<EventBase*>(event)->callbackOps() : nullptr;
    }

    /// "native.EventBase for fun(integer: integer)" tells what its listeners take.
    std::string PropertyText(const Class& kind, const Property& property) const
    {
        bool isRead = property.marks & Marks::Read, isWritten = property.marks & Marks::Write;
        const Type& type = property.type ? *property.type : *property.written;
        const auto listener = [&](const CallbackOps& callback)
        { return CallbackText(callback, ListenerNames(kind, property, callback)); };
        std::string text = type.kind == Kind::Callback ? listener(*type.callback) : TypeName(type);
        if (const CallbackOps* listeners = ListenersOf(kind, property))
            text += " for " + listener(*listeners);
        if (property.isStatic)
            text += " static";
        if (!isRead || !isWritten)
            text += isRead ? " only read" : " only written";
        return text;
    }

    void AddOperations(const Class& kind)
    {
        std::set<std::string_view> done;
        for (const Operation& first : kind.operations())
        {
            if (!done.insert(first.name).second)
                continue;
            std::vector<const Headers::Member*> told = m_headers.Find(kind.name(), first.name);
            if (told.empty()) // setIndex() may be SetIndex() for scripts
                told = m_headers.Find(kind.name(), Begun(first.name, std::tolower));
            std::vector<const Headers::Member*> extensions =
                m_headers.FindExtensions(kind.name(), first.name);
            auto choose = [&](const Operation& operation)
            {
                const Headers::Member* own = Choose(told, operation);
                if (!own)
                    own = Choose(extensions, operation);
                return own ? own : Choose(extensions, operation, 1);
            };
            std::set<std::string_view> comments;
            for (const Headers::Member* member : told.empty() ? extensions : told)
                if (!member->comment.empty() && comments.insert(member->comment).second)
                    Line(CommentLine(member->comment));
            for (const Operation& other : kind.operations())
                if (&other != &first && other.name == first.name)
                    Line("---@overload " +
                         Signature(other, choose(other)).Text(other.isStatic ? "" : m_name));
            Signature signature(first, choose(first));
            std::string names;
            for (std::size_t i = 0; i < signature.types.size(); ++i)
            {
                bool isOptional = signature.IsOptional(i);
                std::string usual =
                    isOptional
                        ? ' ' + signature.defaults[i + signature.defaults.size() - signature.types.size()]
                        : "";
                Line("---@param " + signature.names[i] + (isOptional ? "? " : " ") + signature.types[i] +
                     usual);
                names += (i ? ", " : "") + signature.names[i];
            }
            for (const std::string& result : signature.results)
                Line("---@return " + result);
            Line("function " + m_name + (first.isStatic ? '.' : ':') + std::string(first.name) + '(' + names +
                 ") end");
        }
    }

    const Headers& m_headers;
    std::string m_text{c_head};
    std::string m_name; ///< of the present class
    std::set<std::string> m_known;
};
} // namespace

std::string Reference(const Headers& headers)
{
    return Writer(headers).Write();
}

} // namespace lua
