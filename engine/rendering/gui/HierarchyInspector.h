#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/gui/Gui.h"

/// Lists every object of every open scene, for developers: in the log when it starts, and on the screen level by level.
class HierarchyInspector : public Component, public GuiHook
{
    REGISTERED(HierarchyInspector)

public:
    /// An object a line, indented below its parent, with its components; "-" marks an inactive one.
    static std::string text();

    void OnGui() override;

protected:
    void Start() override;

private:
    std::vector<Ref<SceneObject>> Listed() const;
    void Show(SceneObject* parent);
    /// True when it was closed.
    bool ShowHeader(bool hasMore, int page);

    Ref<SceneObject> m_parent; ///< of what is listed; none for the scenes' roots
    int m_first = 0;           ///< the upmost that is listed
};
