/*
 * Looks through JSON asset files for values that are well formed but would show or do nothing, and
 * hands a line of text on each to the caller's Tell. Find picks the look by the file's extension,
 * and the looks read the tree mainly through ListIn and TextIn, which turn missing or mistyped
 * fields into empty ones. Materials also need the map from shader files to shader names, so
 * AddShader has to come before Find. An exception of the JSON library ends the look at that file;
 * what was told before stays told.
 */
#include "tools/pack/Mistakes.h"

#include "engine/assets/AssetNames.h"
#include "engine/objects/Component.h"
#include "engine/rendering/materials/ShaderTable.h"

#include <set>

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
using Tell = Mistakes::Tell;

/// Empty when there is none, or when it is no list.
const json& ListIn(const json& from, std::string_view key)
{
    // One shared empty array is the answer for none, so that a reference can be returned without a
    // copy. Any other result points into `from`, which has to outlive it.
    static const json s_none = json::array();
    const auto at = from.is_object() ? from.find(key) : from.end();
    return at != from.end() && at->is_array() ? *at : s_none;
}

std::string TextIn(const json& from, std::string_view key)
{
    const auto at = from.is_object() ? from.find(key) : from.end();
    return at != from.end() && at->is_string() ? at->get<std::string>() : "";
}

void LookAtMesh(const json& mesh, const Tell& tell)
{
    // Each list has to be as long as that of the vertices. An absent or empty one is passed over;
    // 3 normals for 4 vertices are told.
    const std::size_t vertices = ListIn(mesh, "vertices").size();
    for (const std::string list : {"normals", "tangents", "colors", "uv", "uv2", "boneWeights"})
        if (const std::size_t count = ListIn(mesh, list).size(); count && count != vertices)
            tell(list + ": " + std::to_string(count) + " for " + std::to_string(vertices) +
                 " vertices, so none of them counts");
    if (vertices && ListIn(mesh, "subMeshes").empty())
        tell("subMeshes: without triangles it shows nothing");
}

void LookAtMaterial(const json& material, const ShaderEntry& shader, const Tell& tell)
{
    using Kind = ShaderPropertyKind;
    // A property has to stand in the section of its kind: a Color property under "numbers" is told
    // just like a name that the shader lacks.
    const std::pair<const char*, std::vector<Kind>> places[] = {{"numbers", {Kind::Float, Kind::Int}},
                                                                {"vectors", {Kind::Vector, Kind::Color}},
                                                                {"textures", {Kind::Texture}}};
    for (const auto& [place, kinds] : places)
    {
        const json values = material.value(place, json::object());
        for (const auto& [name, value] : values.items())
            if (std::ranges::none_of(shader.properties, [&](const ShaderProperty& one)
                                     { return one.name == name && std::ranges::count(kinds, one.kind); }))
                tell(std::string(place) + '.' + name + ": " + shader.name + " has no such " +
                     std::string(place, std::strlen(place) - 1));
    }
    // Gives the material's own number, else the default of the shader's property, else 0. A number
    // written as text makes value() throw, which ends the look at this material.
    const auto numberOf = [&](const std::string& name)
    {
        const auto own = std::ranges::find(shader.properties, name, &ShaderProperty::name);
        const float usual = own == shader.properties.end() ? 0 : own->value.x;
        return material.value("numbers", json::object()).value(name, usual);
    };
    constexpr int c_lastSolidQueue = 2500;
    // A negative queue, or none, means that of the shader. With _DstBlend 10 and _ZWrite 0, a
    // queue of 2000 is told and one of 3000 is not.
    const int queue = material.value("renderQueue", -1);
    if (numberOf("_DstBlend") > 0 && numberOf("_ZWrite") == 0 &&
        (queue < 0 ? shader.renderQueue : queue) <= c_lastSolidQueue)
        tell("renderQueue: what is clear needs one above 2500, or what stands behind it is drawn over it");
    for (const json& keyword : ListIn(material, "keywords"))
        if (keyword.is_string() && !std::ranges::count(shader.keywords, keyword.get<std::string>()))
            tell("keywords: " + shader.name + " has no " + keyword.dump());
}

/// Whether a component of that kind, or of one that is made of it, has the value.
bool IsAnimated(const Class& kind, std::string_view value)
{
    // Heirs are asked too, because a curve may name a base class as its target while the value is
    // declared further down.
    return std::ranges::any_of(Class::All(),
                               [&](const Class* one) { return one->Is(kind) && one->FindProperty(value); });
}

constexpr std::string_view c_ofObjects[] = {"localPosition", "localRotation", "localEulerAngles",
                                            "localScale", "active"};

void LookAtClip(const json& clip, const Tell& tell)
{
    const json& curves = ListIn(clip, "curves");
    for (std::size_t i = 0; i < curves.size(); ++i)
    {
        const std::string place = "curves[" + std::to_string(i) + "].";
        const std::string target = TextIn(curves[i], "target"), property = TextIn(curves[i], "property");
        // "localPosition.x" becomes "localPosition"; a name without a dot stays whole.
        const std::string value = property.substr(0, property.find('.'));
        const Class* kind = Class::Find(target);
        // An unknown component is told alone, without a second line on its property, which could
        // not be judged.
        if (!target.empty() && !kind)
            tell(place + "target: there is no component \"" + target + '"');
        else if (kind ? !IsAnimated(*kind, value) : !std::ranges::count(c_ofObjects, value))
            tell(place + "property: there is no \"" + value + "\" to animate");
    }
}

void LookForTwins(const json& named, const std::string& place, const Tell& tell)
{
    // Entries without a name all count as having the empty one, so two of them are told as well.
    std::set<std::string> names;
    for (const json& one : named)
        if (const std::string name = TextIn(one, "name"); !names.insert(name).second)
            tell(place + ": there are two of the name \"" + name + "\"; only the first one counts");
}

void LookAtController(const json& controller, const Tell& tell)
{
    const json& layers = ListIn(controller, "layers");
    if (layers.empty())
        tell("layers: without one it plays nothing");
    LookForTwins(ListIn(controller, "parameters"), "parameters", tell);
    for (std::size_t i = 0; i < layers.size(); ++i)
        LookForTwins(ListIn(layers[i], "states"), "layers[" + std::to_string(i) + "].states", tell);
}

/// Of templates and scenes.
void LookAtObject(const json& object, const std::string& place, const Tell& tell)
{
    // Both are gathered over all components before anything is told, because the renderer may
    // stand before the filter.
    bool hasMesh = false, isBare = false;
    for (const json& component : ListIn(object, "components"))
    {
        const std::string type = TextIn(component, "type");
        const json fields = component.is_object() ? component.value("fields", json()) : json();
        hasMesh |= type == "MeshFilter" && fields.contains("mesh");
        isBare |= type == "MeshRenderer" && ListIn(fields, "materials").empty();
    }
    if (hasMesh && isBare)
        tell(place + " MeshRenderer.materials: without one it shows nothing");
    for (const json& child : ListIn(object, "children"))
        LookAtObject(child, place + '/' + TextIn(child, "name"), tell);
}
} // namespace

void Mistakes::AddShader(std::string_view file, const std::string& text)
{
    const std::string name = LowerCase(file.substr(file.rfind('/') + 1));
    const std::string own = TextIn(json::parse(text, nullptr, false), "shaderName");
    // Each shader is filed twice, as "glass.shader" and as "glass", so that a material may use
    // either. Of two files with the same name in different folders, the later one replaces the
    // earlier.
    m_shaders[name] = m_shaders[std::string(WithoutExtension(name))] = own;
}

void Mistakes::Find(std::string_view file, const std::string& text, const Tell& tell) const
try
{
    const std::string name = LowerCase(file);
    const json content = json::parse(text);
    if (name.ends_with(".mesh"))
        LookAtMesh(content, tell);
    else if (name.ends_with(".anim"))
        LookAtClip(content, tell);
    else if (name.ends_with(".controller"))
        LookAtController(content, tell);
    else if (name.ends_with(".prefab"))
        LookAtObject(content, std::string(WithoutExtension(file.substr(file.rfind('/') + 1))), tell);
    else if (name.ends_with(".scene"))
        for (const json& root : ListIn(content, "objects"))
            LookAtObject(root, TextIn(root, "name"), tell);
    else if (name.ends_with(".mat"))
    {
        const json shader = content.value("shader", json());
        if (shader.is_null())
            return tell("shader: without one it shows nothing");
        // One of the two fields is enough, as a missing one adds an empty text. A shader that
        // AddShader did not get, or that has no entry in the table, leaves the material unchecked
        // without a word.
        const auto known = m_shaders.find(LowerCase(TextIn(shader, "asset") + TextIn(shader, "builtin")));
        if (const ShaderEntry* entry = known == m_shaders.end() ? nullptr : FindShaderEntry(known->second))
            LookAtMaterial(content, *entry, tell);
    }
}
catch (const json::exception&)
{
    // What has a wrong form is a fault, which is told where it is read.
}
