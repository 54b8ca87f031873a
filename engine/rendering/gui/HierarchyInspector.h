#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/gui/Gui.h"

/// Debugging tool that lists all objects of all open scenes: in the log at its start, on the screen by level.
class HierarchyInspector : public Component, public GuiHook
{
    REGISTERED(HierarchyInspector)

public:
    /// One line per object, indented below its parent, with its components; "-" marks inactive ones.
    static std::string text();

    void OnGui() override;

protected:
    void Start() override;

private:
    std::vector<Ref<SceneObject>> Listed() const;
    void Show(SceneObject* parent);
    /// Returns whether it was closed.
    bool ShowHeader(bool hasMore, int page);

    Ref<SceneObject> m_parent; ///< parent of the listed objects; null for the scenes' roots
    int m_first = 0;           ///< index of the first listed object
};
