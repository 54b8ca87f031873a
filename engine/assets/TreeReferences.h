#pragma once

#include "engine/assets/References.h"
#include "engine/objects/SceneObject.h"

/// References inside the trees of one file: {"ref": path}. All others are passed to `outside`.
///
/// The path joins names from the root of the file, which itself is ""; with several roots it starts with the
/// name of one. Where siblings have the same name it takes an index, "Item[1]", and so does a component among
/// others of its kind, "Item:XIcon[1]" or "Item:[1]". The field decides what of the object is meant; where it
/// holds anything, ":Type" names a component.
class TreeReferences : public References
{
public:
    explicit TreeReferences(References* outside) : m_outside(outside) {}

    std::vector<Ref<SceneObject>> roots;
    bool hasManyRoots = false;

    Counted* Find(const nlohmann::json& reference, const Class& wanted) override;
    nlohmann::ordered_json Describe(const Counted& object, const Class& field) override;
    Ref<Object> Open(const std::string& asset, const Class& wanted) override
    {
        return m_outside ? m_outside->Open(asset, wanted) : nullptr;
    }
    bool MayStand(const std::string& text) const override { return !m_outside || m_outside->MayStand(text); }

private:
    Counted* FindPath(std::string_view path, const Class& wanted) const;
    std::string PathTo(const SceneObject& object) const;

    References* m_outside;
};
