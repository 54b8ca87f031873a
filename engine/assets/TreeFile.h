#pragma once

#include "engine/assets/AssetKinds.h"
#include "engine/assets/TreeReferences.h"

/// Builds scene objects from their text form, one JSON object each. What is left out has the value shown here:
///
///     {
///         "name": "", "active": true, "tag": "Untagged", "layer": "Default",
///         "position": [0, 0, 0], "rotation": [0, 0, 0], "scale": [1, 1, 1],
///         "components": [{"type": "XDoor", "enabled": true, "fields": {"handle": {"ref": "Handle"}}}],
///         "children": [{"name": "Handle"}]
///     }
///
/// A child with {"template": {"asset": "tree.prefab"}} is a copy of that template; what stands beside it changes the copy.
/// Objects of the interface have "rect" in place of "position", with the fields of their rectangle transform.
class TreeReader
{
public:
    /// `outside` finds assets and built-in resources. Messages name the file.
    explicit TreeReader(References* outside, std::string file = "a template")
        : m_references(outside)
        , m_file(std::move(file))
    {
    }

    /// For the check before packing: everything unknown is a fault, and fields are only tried.
    /// Otherwise a fault costs its field or component, and a log line.
    bool isChecking = false;

    /// A tree outside all scenes. Its fields come with `SetFields`, when all trees of the file stand; the text
    /// must live until then.
    Ref<SceneObject> Add(const nlohmann::json& from, std::string name);
    /// A list of trees, each with its own name.
    void AddAll(const nlohmann::json& from);
    void SetFields();
    /// The same for data beside the trees that refers into them.
    void SetFields(const nlohmann::json& from, Counted& to, const std::string& place);

    /// After a check: throws all faults that were found, one in a line.
    void ThrowFaults() const;

    TreeReferences& references() { return m_references; }

private:
    struct Pending
    {
        Component* component;
        const nlohmann::json* fields;
        std::string place;
    };

    void Build(const nlohmann::json& from, SceneObject& object, const std::string& place);
    /// Empty, or a copy of the template that the text names.
    SceneObject* MakeChild(const nlohmann::json& from, Transform& parent, const std::string& place);
    void AddComponent(const nlohmann::json& from, SceneObject& object, const std::string& place);
    /// Runs a part whose errors belong to a place.
    template <class F>
    void Try(const std::string& place, F&& part);

    void Fault(std::string text);

    TreeReferences m_references;
    std::string m_file;
    std::vector<Pending> m_pending;
    std::string m_faults;
};

/// The text form of an object with all that is below it.
nlohmann::ordered_json WriteTree(const SceneObject& object, TreeReferences& references);
