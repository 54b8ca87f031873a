/*
 * Turns nested JSON into trees of scene objects and writes such trees back. Reading takes two
 * passes: Add builds the objects with their transforms and components and queues the components'
 * fields, and SetFields fills those in once the objects they may refer to exist. Try confines a
 * fault to the part that it wraps; the fault goes to the log, or in a check to a list that
 * ThrowFaults throws at the end. WriteTree leaves out usual values, which reading would leave
 * alone as well.
 */
#include "engine/assets/TreeFile.h"

#include "engine/assets/JsonReader.h"
#include "engine/assets/JsonWriter.h"
#include "engine/io/Json.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Log.h"

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
/// Sets the value that the object names, if it does.
template <class T>
void Take(const json& from, std::string_view key, T& to)
{
    // A missing key leaves the value as it is, so callers pass in the current or usual value
    // first.
    if (auto at = from.find(key); at != from.end())
        Within(key, [&] { JsonReader().Read(*at, TypeOf<T>(), &to); });
}

void RefuseOthers(const json& from, std::initializer_list<std::string_view> known)
{
    for (const auto& [key, value] : from.items())
        if (std::find(known.begin(), known.end(), key) == known.end())
            throw JsonError("\"" + key + "\" has no meaning here");
}

// Content that is no object gives an empty name here; Build reports it later, together with its
// place.
std::string NameIn(const json& from)
{
    std::string name;
    if (from.is_object())
        Take(from, "name", name);
    return name;
}

// Must return a reference into the text and no copy, because queued fields point into the elements
// of the list.
const json& ListIn(const json& from, std::string_view key)
{
    static const json c_none = json::array();
    auto at = from.find(key);
    if (at == from.end())
        return c_none;
    if (!at->is_array())
        throw JsonError('"' + std::string(key) + "\" must be a list");
    return *at;
}

int LayerIn(const json& from, int otherwise)
{
    auto at = from.find("layer");
    if (at == from.end())
        return otherwise;
    int layer = -1;
    // Numbers from 0 to 31 are taken as they are. 32, -1 and 1.5 leave the layer at -1 and are
    // refused below, as is a name for which a negative number comes back.
    if (at->is_string())
        layer = Layers::Find(at->get_ref<const std::string&>());
    else if (at->is_number_unsigned() && *at < 32) // some have no name
        layer = at->get<int>();
    if (layer < 0)
        throw JsonError("there is no layer " + at->dump());
    return layer;
}
} // namespace

// What the part has set before its error stays set, and the caller goes on with the next part.
template <class F>
void TreeReader::Try(const std::string& place, F&& part)
{
    try
    {
        Within(place, part);
    }
    catch (const std::exception& error)
    {
        Fault(error.what());
    }
}

void TreeReader::Fault(std::string text)
{
    if (isChecking)
        m_faults += (m_faults.empty() ? "" : "\n") + text;
    else
        Log::Error(m_file + ": " + text);
}

void TreeReader::ThrowFaults() const
{
    if (!m_faults.empty())
        throw std::runtime_error(m_faults);
}

Ref<SceneObject> TreeReader::Add(const json& from, std::string name)
{
    Ref<SceneObject> root = SceneObject::MakeTemplate(std::move(name));
    // Listed before it is built, since paths are looked up among these roots and the list holds a
    // reference to the tree.
    m_references.roots.push_back(root);
    // Build accepts the key "template" at any depth, but MakeChild alone acts on it, so a root
    // that has one is caught here. Recording it without a throw lets the check go on to further
    // faults.
    if (isChecking && from.is_object() && from.contains("template"))
        Fault(root->name() + ": only what lies below another object can be a copy of a template");
    Build(from, *root, root->name());
    return root;
}

void TreeReader::AddAll(const json& from)
{
    if (!from.is_array())
        throw JsonError("a list of objects expected");
    for (const json& root : from)
        Add(root, NameIn(root));
}

void TreeReader::Build(const json& from, SceneObject& object, const std::string& place)
{
    // Thrown outside of Try, so this is not skipped like a bad component: it ends the whole Add.
    if (!from.is_object())
        throw JsonError(place, JsonError("an object expected"));
    Try(place,
        [&]
        {
            if (isChecking)
                RefuseOthers(from, {"name", "template", "active", "tag", "layer", "position", "rotation",
                                    "scale", "rect", "components", "children"});
            // What is left out stays as it is: a copy of a template has all of it already.
            bool active = object.activeSelf();
            Take(from, "active", active);
            object.SetActive(active);
            Take(from, "tag", object.tag);
            object.setLayer(LayerIn(from, object.layer()));

            // Read before a rectangle transform may be added and set after it, on the transform
            // that the object has by then. The old values thus carry over where the text names
            // none.
            Vector3 position = object.transform()->localPosition(), scale = object.transform()->localScale();
            Quaternion rotation = object.transform()->localRotation();
            Take(from, "position", position);
            Take(from, "rotation", rotation);
            Take(from, "scale", scale);
            auto rect = from.find("rect");
            if (rect != from.end())
            {
                // The interface's layer brings this class; nothing here knows more of it than the name.
                const Class* kind = Class::Find("RectTransform");
                if (!kind)
                    throw JsonError("rect", JsonError("there is no type \"RectTransform\""));
                // A copy of a template may have one already.
                if (!object.GetComponent(*kind))
                    object.AddComponent(*kind);
            }
            object.transform()->SetLocal(position, rotation, scale);
            if (rect != from.end())
            {
                // It was made at the parent's pivot, wherever that is; left out, it stands at its anchors.
                SetFields(json{{"anchoredPosition", {0, 0}}}, *object.transform(), "rect");
                SetFields(*rect, *object.transform(), place + " rect");
            }
        });
    // Each component gets its own Try, so a faulty one does not keep its neighbours from being
    // added.
    for (const json& component : ListIn(from, "components"))
        Try(place, [&] { AddComponent(component, object, place); });
    for (const json& child : ListIn(from, "children"))
    {
        // Children come after the rectangle, so that they are attached to the object's final
        // transform.
        SceneObject* made = MakeChild(child, *object.transform(), place);
        Build(child, *made, place + '/' + made->name());
    }
}

SceneObject* TreeReader::MakeChild(const json& from, Transform& parent, const std::string& place)
{
    const std::string name = NameIn(from);
    Ref<Counted> found;
    if (from.is_object() && from.contains("template"))
        Try(place + '/' + name,
            [&]
            {
                const json& reference = from["template"];
                found = m_references.Find(reference, ClassOf<SceneObject>());
                // Fields of the file may refer into the copy, which a check has to see too.
                if (isChecking && reference.contains("asset"))
                {
                    found = m_references.Open(reference["asset"].get<std::string>(), ClassOf<SceneObject>());
                    if (!found) // it is being read
                        throw JsonError("the template " + reference["asset"].dump() + " contains itself");
                }
            });
    // The cast also gives null when nothing was found. The child is then made empty, so that its
    // other keys and children are still read and paths through it still lead somewhere.
    const auto* original = dynamic_cast<const SceneObject*>(found.get());
    if (!original)
        return SceneObject::Make(name, &parent);
    SceneObject* copy = Instantiate(original, &parent);
    // Without a name of its own, the copy is called like the template's root. Paths in the file
    // have to use that name.
    copy->setName(name.empty() ? original->name() : name);
    return copy;
}

void TreeReader::AddComponent(const json& from, SceneObject& object, const std::string& place)
{
    std::string type;
    bool enabled = true;
    if (!from.is_object())
        throw JsonError("a component must be an object");
    if (isChecking)
        RefuseOthers(from, {"type", "enabled", "fields"});
    Take(from, "type", type);
    Take(from, "enabled", enabled);
    const Class* kind = Class::Find(type);
    // Kinds that are unknown, abstract or no components are refused before anything is added to
    // the object.
    if (!kind || !kind->Is(ClassOf<Component>()) || kind->isAbstract())
        throw JsonError("there is no component \"" + type + '"');
    Component* component = object.AddComponent(*kind);
    if (!enabled)
        component->setEnabled(false);
    // Queues a pointer into the text, not a copy, so the text must live until SetFields. The place
    // reads like "Door/Handle XDoor".
    if (auto fields = from.find("fields"); fields != from.end())
        m_pending.push_back({component, &*fields, place + ' ' + type});
}

void TreeReader::SetFields()
{
    // The queue is emptied before the first field is set, so a second call does not set the same
    // fields again.
    for (const Pending& pending : std::exchange(m_pending, {}))
        SetFields(*pending.fields, *pending.component, pending.place);
}

void TreeReader::SetFields(const json& from, Counted& to, const std::string& place)
{
    Try(place,
        [&]
        {
            JsonReader reader(&m_references);
            // A check refuses unknown fields and tests values without setting them. In a normal
            // read, an unknown field is just a warning.
            reader.refuseUnknown = reader.checkOnly = isChecking;
            // These faults are reported and not thrown, so they do not pass through Try, and the
            // place has to be added here.
            reader.onFault = [&](const JsonError& error) { Fault(JsonError(place, error).what()); };
            reader.onUnknown = [&](const Class& record, const std::string& key) {
                Log::Warning(m_file + ": " + place + ": " + std::string(record.name()) + " has no field \"" +
                             key + '"');
            };
            reader.ReadFields(from, to);
        });
}

nlohmann::ordered_json WriteTree(const SceneObject& object, TreeReferences& references)
{
    nlohmann::ordered_json json = nlohmann::ordered_json::object();
    JsonWriter writer(&references);
    const Transform& transform = *object.transform();
    // Writes a value unless it equals the usual one: an object at [0, 0, 0] gets no "position".
    auto add = [&](const char* key, const auto& value, const auto& usual)
    {
        if (value != usual)
            json[key] = writer.Write(TypeOf<std::decay_t<decltype(value)>>(), &value);
    };
    add("name", object.name(), std::string());
    add("active", object.activeSelf(), true);
    add("tag", object.tag, std::string("Untagged"));
    // A layer without a name is written as its number, which LayerIn accepts in turn.
    if (const std::string& layer = Layers::Name(object.layer()); layer.empty())
        json["layer"] = object.layer();
    else
        add("layer", layer, Layers::Name(Layers::c_default));
    add("position", transform.localPosition(), c_zero);
    add("rotation", transform.localRotation(), c_identity);
    add("scale", transform.localScale(), c_one);

    const auto& plainFields = ClassOf<Transform>().contentFields();
    for (const Component* component : object.components())
    {
        nlohmann::ordered_json fields = writer.WriteFields(*component);
        // The transform is among the components but gets no entry there. Its plain fields are
        // written above as position, rotation and scale; what a derived class adds is left after
        // the erasing and becomes "rect". A plain transform has nothing left.
        if (component == &transform)
        {
            for (const Property* field : plainFields)
                fields.erase(std::string(field->name));
            if (!fields.empty())
                json["rect"] = std::move(fields);
            continue;
        }
        nlohmann::ordered_json entry{{"type", component->classRecord().name()}};
        if (!component->isSwitchedOn())
            entry["enabled"] = false;
        if (!fields.empty())
            entry["fields"] = std::move(fields);
        // The first entry creates the list, so an object without further components has no
        // "components" key.
        json["components"].push_back(std::move(entry));
    }
    // The order of children is kept, because an index such as "Door[1]" counts siblings of the
    // same name.
    for (const Transform* child : transform.children())
        json["children"].push_back(WriteTree(*child->sceneObject(), references));
    return json;
}
