#pragma once

#include "engine/assets/AssetKinds.h"
#include "engine/assets/TreeReferences.h"

/// Creates scene objects from their text form, one JSON object each. Default values are shown here:
///
///     {
///         "name": "", "active": true, "tag": "Untagged", "layer": "Default",
///         "position": [0, 0, 0], "rotation": [0, 0, 0], "scale": [1, 1, 1],
///         "components": [{"type": "XDoor", "enabled": true, "fields": {"handle": {"ref": "Handle"}}}],
///         "children": [{"name": "Handle"}]
///     }
///
/// A child with {"template": {"asset": "tree.prefab"}} is a copy of that template; further keys change the
/// copy. Objects of the user interface have "rect" in place of "position", with their rectangle transform.
class TreeReader
{
public:
    /// `outside` resolves assets and built-in resources. Messages name the file.
    explicit TreeReader(References* outside, std::string file = "a template")
        : m_references(outside)
        , m_file(std::move(file))
    {
    }

    /// For the check before packing: everything unknown is a fault, and fields are only tested.
    /// Otherwise a fault skips its field or component, with a log line.
    bool isChecking = false;

    /// Creates a tree outside all scenes. `SetFields` sets its fields, once all trees of the file exist; the
    /// text must live until then.
    Ref<SceneObject> Add(const nlohmann::json& from, std::string name);
    /// Creates a list of trees, each with its own name.
    void AddAll(const nlohmann::json& from);
    void SetFields();
    /// Sets the fields of other data that refers into the trees.
    void SetFields(const nlohmann::json& from, Counted& to, const std::string& place);

    /// After a check: throws all faults, one per line.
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
    /// Empty object, or a copy of the template that the text names.
    SceneObject* MakeChild(const nlohmann::json& from, Transform& parent, const std::string& place);
    void AddComponent(const nlohmann::json& from, SceneObject& object, const std::string& place);
    /// Runs a part of a read and adds the place to its errors.
    template <class F>
    void Try(const std::string& place, F&& part);

    void Fault(std::string text);

    TreeReferences m_references;
    std::string m_file;
    std::vector<Pending> m_pending;
    std::string m_faults;
};

/// Writes an object with all its descendants.
nlohmann::ordered_json WriteTree(const SceneObject& object, TreeReferences& references);
