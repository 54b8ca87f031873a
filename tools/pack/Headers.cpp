/*
 * Scans C++ text without a compiler, gathers scopes, members and their comments in m_known, and
 * answers lookups by class and member name. Read fills scopes, classes and extensions from
 * headers; ReadRegistrations adds parts, forwards and more extensions from sources. The first Find
 * for members walks a class, its bases and then its parts, while FindExtensions follows what was
 * registered for the class from elsewhere. Lookups return pointers into m_known, and further
 * reading can move the members, so read everything before keeping a result.
 */
#include "tools/pack/Headers.h"

#include <algorithm>
#include <cctype>

namespace lua
{

namespace
{
using Text = std::string_view;

// The cast is needed because std::isspace is undefined for negative values, which a plain char can
// hold for bytes beyond ASCII.
bool IsSpace(char c)
{
    return std::isspace(static_cast<unsigned char>(c));
}
bool IsWord(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

// Returns a view into the same characters, so the result lives no longer than the text behind it.
Text Trimmed(Text text)
{
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

// Puts a space between the two when both have text, so an empty "///" line changes nothing.
void Join(std::string& comment, Text more)
{
    more = Trimmed(more);
    comment.append(comment.empty() || more.empty() ? "" : " ").append(more);
}

/// The first of these characters that stands in no brackets, or the text's length.
std::size_t FindOutside(Text text, Text marks)
{
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        // Marks are tested before brackets are counted, so a closing bracket can itself be a mark:
        // behind an opened "(", searching for ")" finds its partner. In "a<b, c>, d" the first ","
        // outside is at 7.
        if (depth == 0 && marks.find(text[i]) != Text::npos)
            return i;
        // The ">" of "->" is no bracket and must not lower the depth.
        if (Text("(<[{").find(text[i]) != Text::npos)
            ++depth;
        else if (Text(")>]}").find(text[i]) != Text::npos && (i == 0 || text[i - 1] != '-'))
            --depth;
    }
    return text.size();
}

// "int a, Map<K, V> b" gives "int a" and "Map<K, V> b". Blank text gives no parts, and a comma at
// the end adds none.
std::vector<Text> Split(Text list)
{
    std::vector<Text> parts;
    while (!Trimmed(list).empty())
    {
        std::size_t comma = FindOutside(list, ",");
        parts.push_back(Trimmed(list.substr(0, comma)));
        // Without a comma left, comma + 1 would pass the end, and remove_prefix must not take more
        // than there is.
        list.remove_prefix(std::min(comma + 1, list.size()));
    }
    return parts;
}

/// "time" of "const float time".
Text LastName(Text text)
{
    text = Trimmed(text);
    std::size_t first = text.size();
    // Text that ends in something else, such as "int&", gives an empty name, by which
    // ReadParameter knows that a parameter is unnamed.
    while (first > 0 && IsWord(text[first - 1]))
        --first;
    return text.substr(first);
}

/// Takes the first word off.
Text TakeWord(Text& text)
{
    text = Trimmed(text);
    std::size_t end = 0;
    // Takes qualified names whole. The first colon of "::" is seen by looking ahead and the second
    // by looking one back, so a single colon ends the word.
    while (end < text.size() &&
           (IsWord(text[end]) || text.substr(end, 2) == "::" || (end > 0 && text.substr(end - 1, 2) == "::")))
        ++end;
    Text word = text.substr(0, end);
    text.remove_prefix(end);
    return word;
}

Text WithoutTemplate(Text declaration)
{
    declaration = Trimmed(declaration);
    Text rest = declaration;
    if (TakeWord(rest) != "template")
        return declaration;
    // Takes off the "<", so that the ">" that closes the list stands at depth 0 even when the list
    // has brackets of its own. "template <class T> void Draw(T t)" leaves "void Draw(T t)".
    rest = Trimmed(rest).substr(std::min<std::size_t>(1, Trimmed(rest).size()));
    return Trimmed(rest.substr(std::min(FindOutside(rest, ">") + 1, rest.size())));
}

// "const float time = 0" gives type "const float" and name "time". For "int", "const Thing" or
// "std::string" the last word belongs to the type, so the whole text becomes the type and the name
// stays empty.
Headers::Parameter ReadParameter(Text text)
{
    text = Trimmed(text.substr(0, FindOutside(text, "=")));
    Text name = LastName(text);
    Text type = Trimmed(text.substr(0, text.size() - name.size()));
    if (type.empty() || type == "const" || type.ends_with("::"))
        return {std::string(text), {}};
    return {std::string(type), std::string(name)};
}

/// What listeners take: of "Action<int /*index*/>" and its like.
std::vector<Headers::Parameter> ReadListeners(Text declaration)
{
    std::vector<Headers::Parameter> taken;
    for (const Text callback : {"Action<", "Event<"})
        if (const std::size_t at = declaration.find(callback); at != Text::npos)
        {
            const Text list = declaration.substr(at + callback.size());
            for (Text parameter : Split(list.substr(0, FindOutside(list, ">"))))
                taken.push_back(ReadParameter(parameter));
        }
    return taken;
}

/// One operation, or the fields of a declaration. A name for a kind of event counts as a field.
void AddMembers(Text declaration, const std::string& comment, std::vector<Headers::Member>& to)
{
    declaration = WithoutTemplate(declaration);
    Text rest = declaration;
    Text word = TakeWord(rest);
    // "using Handler = Action<int index>" becomes a member Handler that takes index. Other uses of
    // "using" end at the next check.
    if (std::vector<Headers::Parameter> taken; word == "using" && !(taken = ReadListeners(rest)).empty())
        to.push_back({std::string(TakeWord(rest)), comment, std::move(taken)});
    if (word == "using" || word == "friend" || word == "class" || word == "struct" || word == "static_assert")
        return;
    // Whichever comes first decides. "int size = Count(3)" stops at "=" and is a field, and the
    // "(" in "std::function<void(int)> done" is hidden by its brackets.
    std::size_t stop = FindOutside(declaration, "(={");
    if (stop < declaration.size() && declaration[stop] == '(')
    {
        Headers::Member member{std::string(LastName(declaration.substr(0, stop))), comment, {}};
        Text type = Trimmed(declaration.substr(0, stop - member.name.size()));
        // The bool counts as 0 or 1. "static Engine* Find(" gives the type Engine, while a
        // returned reference leaves it empty, since LastName stops at "&".
        type.remove_suffix(type.ends_with('*'));
        member.type = LastName(type);
        Text list = declaration.substr(stop + 1);
        for (Text parameter : Split(list.substr(0, FindOutside(list, ")"))))
            member.parameters.push_back(ReadParameter(parameter));
        to.push_back(std::move(member));
        return;
    }
    const std::string type(LastName(word));
    const std::vector<Headers::Parameter> taken = ReadListeners(declaration);
    // One declaration can name several fields: "int a = 1, b" adds a and b, both with the same
    // comment and type.
    for (Text part : Split(declaration))
        to.push_back({std::string(LastName(part.substr(0, FindOutside(part, "={[")))), comment, taken, type});
}

/// "Transform" for a function whose first parameter is "Transform& transform": it may be registered as an operation of
/// that class.
Text SelfType(const Headers::Member& member)
{
    Text type = member.parameters.empty() ? Text() : Text(member.parameters[0].type);
    if (!type.ends_with('&'))
        return {};
    type.remove_suffix(1);
    // A "const" before the type, a qualified name or a template makes the last name shorter than
    // the whole, and such a function does not count as an operation of the class.
    return LastName(type).size() == type.size() ? type : Text();
}

/// Whether an heir's member says all that there is to say of this one.
bool Replaces(const Headers::Member& heir, const Headers::Member& member)
{
    // An heir without a comment replaces nothing, so the documented member of its base is still
    // found. Parameter names don't matter, and unequal counts compare as different.
    return !heir.comment.empty() && std::equal(heir.parameters.begin(), heir.parameters.end(),
                                               member.parameters.begin(), member.parameters.end(),
                                               [](const Headers::Parameter& a, const Headers::Parameter& b)
                                               { return a.type == b.type; });
}

// Needs at least one parameter; callers make sure of that with SelfType. It works on a copy, so
// the scope keeps the full member.
Headers::Member WithoutSelf(Headers::Member member)
{
    member.parameters.erase(member.parameters.begin());
    return member;
}

// Reads with one position, m_at, that nested calls share: Read hands a "{" to Enter, which calls
// Read for the inner scope, and the outer one goes on behind the matching "}".
class Scanner
{
public:
    Scanner(Text text, Headers::Known& known) : m_text(text), m_known(known) {}

    /// Up to the end of the scope.
    void Read(const std::string& name, bool isEnumeration = false)
    {
        // This reference is held while nested scopes are added to the same container, which
        // therefore must not move its elements. A namespace opened again adds to the scope it
        // already has.
        Headers::Scope& scope = m_known.scopes[name];
        std::string declaration, comment;
        std::size_t latest = scope.members.size(); // the first member of the latest declaration
        int depth = 0;
        auto end = [&]
        {
            // Marks where the new members begin, so that a "///<" behind "int a, b;" reaches both.
            latest = scope.members.size();
            if (!declaration.empty())
                AddMembers(declaration, comment, scope.members);
            for (std::size_t i = latest; i < scope.members.size(); ++i)
                if (Text type = SelfType(scope.members[i]); !type.empty())
                    m_known.extensions[std::string(type)].push_back(WithoutSelf(scope.members[i]));
            declaration.clear();
            comment.clear();
        };
        while (m_at < m_text.size())
        {
            Text rest = m_text.substr(m_at);
            // Between declarations a "///<" belongs to the one before. Within one it joins the
            // present comment, as for a last enumerator that has no comma behind it.
            bool isBetween = declaration.empty();
            if (rest.starts_with("//"))
            {
                Text line = TakeLine();
                if (line.starts_with("///<") && isBetween)
                    for (std::size_t i = latest; i < scope.members.size(); ++i)
                        Join(scope.members[i].comment, line.substr(4));
                else if (line.starts_with("///"))
                    Join(comment, line.substr(line.starts_with("///<") ? 4 : 3));
                continue;
            }
            if (rest[0] == '#' && isBetween)
            {
                // TakeLine stops in front of the line break; without the step over it the next
                // call would return an empty line and end the directive too early.
                while (TakeLine().ends_with('\\') && m_at < m_text.size())
                    ++m_at;
                continue;
            }
            if (SkipLiteral())
            {
                // "Action<int /*index*/>" names what its listeners take.
                const Text note = rest.starts_with("/*") ? Trimmed(rest.substr(2, rest.find("*/") - 2)) : "";
                // Literals shrink to "" so that brackets or semicolons in them cannot mislead the
                // later steps. A comment that is a single word stays as a name; one with spaces is
                // dropped.
                if (rest[0] != '/')
                    declaration += "\"\"";
                else if (!note.empty() && std::ranges::all_of(note, IsWord))
                    declaration.append(" ").append(note);
                continue;
            }
            char c = rest[0];
            ++m_at;
            // Closes the last declaration too, as an enumerator may end without a comma.
            if (c == '}')
                return end();
            if (depth == 0 && (c == ';' || (c == ',' && isEnumeration)))
                end();
            else if (c == '{' && depth == 0 && Enter(name, declaration, comment))
            {
                // Moves past members that the inner scope may have added here, as a nameless
                // namespace does, so a "///<" behind its "}" joins none of them.
                latest = scope.members.size();
                declaration.clear();
                comment.clear();
            }
            else if (c == '{')
            {
                SkipBlock();
                declaration += "{}";
                std::size_t next = m_text.find_first_not_of(" \t\r\n", m_at);
                // A function's body ends its declaration without a semicolon. In "int a{1}, b;"
                // the comma behind the block shows that more is to come, and a "{" does so for a
                // body after initialisers.
                if (depth == 0 && (next == Text::npos || Text(";,{").find(m_text[next]) == Text::npos))
                    end();
            }
            else
            {
                // Leading space is dropped so that the declaration stays empty, which is what
                // isBetween tests.
                if (!IsSpace(c))
                    declaration += c;
                else if (!isBetween)
                    declaration += ' ';
                depth += c == '(' ? 1 : c == ')' ? -1 : 0;
                if (depth == 0 && (c == ')' || c == ':') && IsMark(declaration))
                    declaration.clear();
            }
        }
    }

private:
    /// "public:" and macros that stand alone, as REGISTERED(X) does.
    static bool IsMark(Text text)
    {
        text = Trimmed(text);
        if (text == "public:" || text == "protected:" || text == "private:")
            return true;
        // "REGISTERED(X)" is a mark, but "Read(X)" is not, because the name must be longer than
        // three characters and consist of capitals and underscores.
        Text name = text.substr(0, text.find('('));
        return text.ends_with(')') && name.size() > 3 &&
               std::all_of(name.begin(), name.end(),
                           [](unsigned char c) { return std::isupper(c) || c == '_'; });
    }

    /// Reads a namespace, class or enumeration whose "{" has just passed; false when it is something else.
    bool Enter(const std::string& outer, Text head, const std::string& comment)
    {
        head = WithoutTemplate(head);
        Text kind = TakeWord(head);
        if (kind == "inline")
            kind = TakeWord(head);
        if (kind != "namespace" && kind != "class" && kind != "struct" && kind != "enum")
            return false;
        Text name = TakeWord(head);
        if (kind == "enum" && (name == "class" || name == "struct"))
            name = TakeWord(head);
        // "Scene" inside "engine" becomes "engine::Scene". A nameless namespace keeps the outer
        // name, so its members land in the outer scope.
        std::string full = outer + (outer.empty() || name.empty() ? "" : "::") + std::string(name);
        if (kind != "namespace")
        {
            Headers::Scope& scope = m_known.scopes[full];
            // Classes are known by their short names, and emplace keeps the first when two scopes
            // have the same one.
            m_known.classes.emplace(name, &scope);
            scope.name = name;
            Join(scope.comment, comment);
            // "class Scene : public Node, Holder<Scene>" gives the bases Node and Holder. What
            // follows the colon of an enumeration is its number type and no base.
            std::size_t colon = head.find(':');
            if (kind != "enum" && colon != Text::npos)
                for (Text base : Split(head.substr(colon + 1)))
                    scope.bases.emplace_back(LastName(base.substr(0, base.find('<'))));
        }
        Read(full, kind == "enum");
        return true;
    }

    Text TakeLine()
    {
        // The line break itself is not taken, and a "\r" in front of it is left out of the result.
        std::size_t end = std::min(m_text.find('\n', m_at), m_text.size());
        Text line = m_text.substr(m_at, end - m_at);
        m_at = end;
        return line.ends_with('\r') ? line.substr(0, line.size() - 1) : line;
    }

    /// A text, a character or a comment in "/*".
    bool SkipLiteral()
    {
        Text rest = m_text.substr(m_at);
        std::size_t end = 0;
        if (rest.starts_with("/*"))
            end = rest.find("*/", 2);
        else if (rest.starts_with("R\"("))
            end = rest.find(")\"", 3);
        else if (rest[0] == '"' || (rest[0] == '\'' && (m_at == 0 || !IsWord(m_text[m_at - 1]))))
        {
            // Steps over the character behind a backslash, so an escaped quote does not end the
            // text.
            for (end = 1; end < rest.size() && rest[end] != rest[0]; ++end)
                end += rest[end] == '\\';
            // The other two endings are two characters long and a quote is one, so going back by
            // one lets the same + 2 below fit: for "ab" in quotes the end goes from 3 to 2 and
            // m_at moves by 4.
            --end;
        }
        else
            return false;
        // A literal that is never closed takes the rest of the text.
        m_at = end >= rest.size() ? m_text.size() : std::min(m_at + end + 2, m_text.size());
        return true;
    }

    void SkipBlock()
    {
        for (int depth = 1; depth > 0 && m_at < m_text.size();)
        {
            // Comments and literals are passed over whole, because braces in them must not count.
            if (m_text.substr(m_at, 2) == "//")
                TakeLine();
            else if (!SkipLiteral())
            {
                char c = m_text[m_at++];
                depth += c == '{' ? 1 : c == '}' ? -1 : 0;
            }
        }
    }

    Text m_text;
    std::size_t m_at = 0;
    Headers::Known& m_known;
};
} // namespace

void Headers::Read(std::string_view header)
{
    Scanner(header, m_known).Read({});
}

void Headers::ReadRegistrations(std::string_view source)
{
    // "Through<&Ship::engine, &Engine::pump>"
    constexpr Text c_through = "Through<&";
    for (std::size_t at = source.find(c_through); at != Text::npos; at = source.find(c_through, at + 1))
    {
        // Keeps the first "&", so that each part of the list starts with one and loses it in the
        // same way. The example adds "engine" to the parts of Ship and "pump" to those of Engine.
        Text list = source.substr(at + c_through.size() - 1);
        for (Text part : Split(list.substr(0, FindOutside(list, ">"))))
        {
            part.remove_prefix(1);
            const std::size_t colons = std::min(part.rfind("::"), part.size());
            std::vector<std::string>& parts = m_known.parts[std::string(LastName(part.substr(0, colons)))];
            if (std::string name(LastName(part)); std::find(parts.begin(), parts.end(), name) == parts.end())
                parts.push_back(std::move(name));
        }
    }

    // The function around a registration has "REGISTER(Type, Base)" or "ClassBuilder<Type>& c)" above its "{".
    const auto typeAt = [&](std::size_t at)
    {
        constexpr Text c_builder = "ClassBuilder<";
        // Relies on the function's "{" standing at the start of a line; the line above it names
        // the type. "REGISTER(Ship, Vessel)" gives Ship.
        Text type = source.substr(0, std::min(source.rfind("\n{", at), at));
        type.remove_prefix(type.rfind('\n') + 1);
        std::size_t builder = type.find(c_builder);
        type.remove_prefix(builder != Text::npos ? builder + c_builder.size() : type.find('(') + 1);
        return std::string(LastName(TakeWord(type)));
    };

    // "Add<&Engine::Pump>(c, "PumpWater")" and "Operation<c_toEngine<&Engine::Pump>>("PumpWater")"
    constexpr Text c_names = "<&", c_builder = "(c, ";
    for (std::size_t at = source.find(c_names); at != Text::npos; at = source.find(c_names, at + 1))
    {
        Text rest = source.substr(at + c_names.size());
        const Text member = TakeWord(rest);
        const std::size_t colons = member.rfind("::");
        if (colons == Text::npos || !rest.starts_with('>'))
            continue;
        // Closes both forms, as the nested one has two ">" before its "(".
        rest.remove_prefix(std::min(rest.find_first_not_of('>'), rest.size()));
        rest.remove_prefix(rest.starts_with(c_builder) ? c_builder.size() : 1);
        if (!rest.starts_with('"'))
            continue;
        Text owner = member.substr(0, colons);
        const std::string alias = "using " + std::string(owner) + " = ";
        // Takes the nearest alias above: after "using E = Engine;" the member "E::Pump" counts as
        // one of Engine.
        if (const std::size_t known = source.rfind(alias, at); known != Text::npos)
        {
            Text meant = source.substr(known + alias.size());
            owner = TakeWord(meant);
        }
        rest.remove_prefix(1);
        // In a registration of Ship, "PumpWater" now leads to Engine and Pump. A later entry of
        // the same name replaces this one.
        m_known.forwards[typeAt(at)][std::string(rest.substr(0, rest.find('"')))] = {
            std::string(LastName(owner)), std::string(member.substr(colons + 2))};
    }

    constexpr Text c_operation = "Operation<[](", c_end = "}>(";
    for (std::size_t at = source.find(c_operation); at != Text::npos; at = source.find(c_operation, at + 1))
    {
        Text rest = source.substr(at + c_operation.size());
        std::size_t close = FindOutside(rest, ")");
        std::size_t end = rest.find(c_end, close);
        // With no such ending further on, later matches cannot have one either, so the search is
        // over.
        if (end == Text::npos)
            return;
        Text name = Trimmed(rest.substr(end + c_end.size()));
        if (!name.starts_with('"'))
            continue;
        name.remove_prefix(1);
        name = name.substr(0, name.find('"'));
        Member member{std::string(name), {}, {}};
        for (Text parameter : Split(rest.substr(0, close)))
            member.parameters.push_back(ReadParameter(parameter));
        // The first parameter is dropped when it is a plain reference, since that is the object
        // the operation is called on.
        m_known.extensions[typeAt(at)].push_back(SelfType(member).empty() ? member : WithoutSelf(member));
    }
}

// Takes the full name, such as "engine::Scene", and gives null when it is unknown.
const Headers::Scope* Headers::Find(std::string_view name) const
{
    auto found = m_known.scopes.find(name);
    return found == m_known.scopes.end() ? nullptr : &found->second;
}

std::vector<const Headers::Member*> Headers::Find(std::string_view scope, std::string_view member) const
{
    std::vector<const Member*> found;
    std::vector<const Scope*> scopes, parts;
    if (const Scope* own = Find(scope))
        scopes.push_back(own);
    // The list grows while it is walked, so it goes by index. Own members come first, then bases,
    // and parts join only when nothing has been found by then.
    for (std::size_t i = 0; i < scopes.size() || (found.empty() && !parts.empty()); ++i)
    {
        if (i == scopes.size()) // only what the class does not have itself is a part's
            scopes.insert(scopes.end(), parts.begin(), parts.end()), parts.clear();
        for (const Member& candidate : scopes[i]->members)
            if (candidate.name == member &&
                std::none_of(found.begin(), found.end(),
                             [&](const Member* heir) { return Replaces(*heir, candidate); }))
                found.push_back(&candidate);
        const auto follow = [&](const std::string& name, std::vector<const Scope*>& to)
        {
            // The list also tells what was visited, so a base reached by two ways, or in a circle,
            // is not followed again.
            if (auto known = m_known.classes.find(name);
                known != m_known.classes.end() &&
                std::find(scopes.begin(), scopes.end(), known->second) == scopes.end())
                to.push_back(known->second);
        };
        const Scope& present = *scopes[i];
        for (const std::string& base : present.bases)
            follow(base, scopes);
        // Takes those fields of this class that registrations went through and follows their
        // types: with "engine" among the parts of Ship, the search can go on in Engine.
        if (auto known = m_known.parts.find(present.name); known != m_known.parts.end())
            for (const Member& field : present.members)
                if (std::find(known->second.begin(), known->second.end(), field.name) != known->second.end())
                    follow(field.type, parts);
    }
    return found;
}

// Keys here are short names, so a qualified scope is cut to its last name. Forwards look at the
// owner's own members and not at its bases.
std::vector<const Headers::Member*> Headers::FindExtensions(std::string_view scope,
                                                            std::string_view member) const
{
    std::vector<const Member*> found;
    if (auto known = m_known.extensions.find(LastName(scope)); known != m_known.extensions.end())
        for (const Member& candidate : known->second)
            if (candidate.name == member)
                found.push_back(&candidate);
    const auto forwards = m_known.forwards.find(LastName(scope));
    if (forwards == m_known.forwards.end())
        return found;
    if (const auto forward = forwards->second.find(member); forward != forwards->second.end())
        if (const auto owner = m_known.classes.find(forward->second.first); owner != m_known.classes.end())
            for (const Member& candidate : owner->second->members)
                if (candidate.name == forward->second.second)
                    found.push_back(&candidate);
    return found;
}

} // namespace lua
