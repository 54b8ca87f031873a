/*
 * Finds objects in a file's own trees by path and writes such paths. A path joins names with '/',
 * gives an index to later siblings of the same name, and may end in ':' with a component's class
 * and index. With a single root it starts below that root, so an empty path is the root itself;
 * with many it starts with a root's name. References without "ref", and objects outside of these
 * trees, are passed to the outer resolver if there is one.
 */
#include "engine/assets/TreeReferences.h"

#include "engine/assets/JsonReader.h"

#include <charconv>

#include <nlohmann/json.hpp>

namespace
{
/// "[12]" at the start of the text; -1 and the text unchanged without one.
int TakeIndex(std::string_view& text)
{
    int index = -1;
    if (!text.starts_with('['))
        return index;
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), index);
    // Returns -1 and not the index, which "[7x" has already set to 7. The end is compared before
    // it is read, since a text like "[7" stops after the digits.
    if (error != std::errc() || end == text.data() + text.size() || *end != ']' || index < 0)
        return -1;
    text.remove_prefix(end + 1 - text.data());
    return index;
}

bool EndsName(std::string_view rest)
{
    // The view is passed by value, so TakeIndex shortens a copy and the caller's path stays whole.
    return rest.empty() || rest[0] == '/' || rest[0] == ':' || TakeIndex(rest) >= 0;
}

/// Takes the child whose name the path starts with. Names may hold any sign, so the longest counts.
SceneObject* TakeChild(std::string_view& path, std::span<SceneObject* const> siblings)
{
    // With siblings "Door" and "Door/Left", the path "Door/Left/Knob" takes the second. EndsName
    // keeps "Door" from matching "Doorway".
    const std::string* name = nullptr;
    for (const SceneObject* one : siblings)
        if (path.starts_with(one->name()) && EndsName(path.substr(one->name().size())) &&
            (!name || one->name().size() > name->size()))
            name = &one->name();
    if (!name)
        return nullptr;
    path.remove_prefix(name->size());
    // No index means the first of that name.
    int index = std::max(TakeIndex(path), 0);
    for (SceneObject* one : siblings)
        if (one->name() == *name && index-- == 0)
            return one;
    return nullptr;
}

std::vector<SceneObject*> ChildrenOf(const SceneObject& object)
{
    std::vector<SceneObject*> children;
    for (const Transform* child : object.transform()->children())
        children.push_back(child->sceneObject());
    return children;
}

Component* ComponentAt(const SceneObject& object, const Class& kind, int index)
{
    // Components of derived classes count too, so Describe has to count with this same function
    // for its index to lead back.
    for (Component* component : object.components())
        if (component->classRecord().Is(kind) && index-- == 0)
            return component;
    return nullptr;
}

/// "Name", with an index when it is not the first of its name.
std::string NameAmong(const SceneObject& object, std::span<SceneObject* const> siblings)
{
    int before = 0;
    for (const SceneObject* one : siblings)
    {
        if (one == &object)
            break;
        // Counts earlier siblings of the same name: the third "Door" becomes "Door[2]".
        before += one->name() == object.name();
    }
    return before ? object.name() + '[' + std::to_string(before) + ']' : object.name();
}
} // namespace

Counted* TreeReferences::Find(const nlohmann::json& reference, const Class& wanted)
{
    auto path = reference.find("ref");
    if (path == reference.end())
        return m_outside ? m_outside->Find(reference, wanted) : nullptr;
    if (!path->is_string())
        throw JsonError("a path expected");
    if (Counted* found = FindPath(path->get_ref<const std::string&>(), wanted))
        return found;
    // A path within the file that leads nowhere is an error, not null.
    throw JsonError("\"ref\" " + path->dump() + " leads to no " + std::string(wanted.name()));
}

Counted* TreeReferences::FindPath(std::string_view path, const Class& wanted) const
{
    std::vector<SceneObject*> siblings(roots.begin(), roots.end());
    SceneObject* at = nullptr;
    // An empty path skips the loop below and so ends at this root. With many roots it finds
    // nothing.
    if (!hasManyRoots && !roots.empty())
    {
        at = roots[0];
        siblings = ChildrenOf(*at);
    }
    while (!path.empty() && path[0] != ':')
    {
        at = TakeChild(path, siblings);
        if (!at)
            return nullptr;
        if (path.starts_with('/'))
            path.remove_prefix(1);
        siblings = ChildrenOf(*at);
    }
    if (!at)
        return nullptr;

    const Class* kind = &wanted;
    int index = 0;
    if (path.starts_with(':'))
    {
        // "Handle:XDoor[1]" leaves the type "XDoor" and the index 1; anything after the bracket
        // makes the path invalid. Without a type, as in ":[1]", the wanted class stays in force.
        path.remove_prefix(1);
        std::string_view type = path.substr(0, path.find('['));
        path.remove_prefix(type.size());
        index = std::max(TakeIndex(path), 0);
        if (!path.empty())
            return nullptr;
        if (!type.empty())
            kind = Class::Find(type);
        if (!kind)
            return nullptr;
    }
    // The scene object itself comes before its components when its class fits.
    if (at->classRecord().Is(*kind))
        return at;
    return ComponentAt(*at, *kind, index);
}

std::string TreeReferences::PathTo(const SceneObject& object) const
{
    const Transform* parent = object.transform()->parent();
    if (!parent)
        return hasManyRoots ? NameAmong(object, std::vector<SceneObject*>(roots.begin(), roots.end())) : "";
    // A single root adds an empty text, so the path of its child starts with no '/'.
    std::string above = PathTo(*parent->sceneObject());
    return (above.empty() ? "" : above + '/') + NameAmong(object, ChildrenOf(*parent->sceneObject()));
}

nlohmann::ordered_json TreeReferences::Describe(const Counted& object, const Class& field)
{
    const auto* component = dynamic_cast<const Component*>(&object);
    const auto* of = component ? component->sceneObject() : dynamic_cast<const SceneObject*>(&object);
    // What counts is the topmost object of its tree: a deep child is inside when that one is among
    // the roots.
    bool isInside =
        of && std::find(roots.begin(), roots.end(), of->transform()->root()->sceneObject()) != roots.end();
    if (!isInside)
        return m_outside ? m_outside->Describe(object, field) : nullptr;
    std::string path = PathTo(*of);
    // The short path is enough when it leads back to this very object, as for the first component
    // that fits the field. Otherwise the class is added, and an index from the second on:
    // "Door:XDoor[1]".
    if (FindPath(path, field) != &object)
    {
        const Class& kind = object.classRecord();
        int index = 0;
        // Ends because the component is among those of its own object and fits its own class.
        while (ComponentAt(*of, kind, index) != component)
            ++index;
        path += ':' + std::string(kind.name()) + (index ? '[' + std::to_string(index) + ']' : "");
    }
    return {{"ref", path}};
}
