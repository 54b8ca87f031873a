#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

class MMOCamera;
class XEditorGridAssistLine;
class XEditorGroundGrid;

/// A stage for content that is being made: a ground, grids, and a camera that the mouse turns around a point.
class XEditorScene : public Component
{
    REGISTERED(XEditorScene)

public:
    /// Made on first use; lives for the whole run.
    static XEditorScene* Instance();

    /// The grid of that name, made if there is none. None for an empty name.
    XEditorGridAssistLine* TryGetGridAssistLine(const std::string& name);

    bool groundGridVisible() const;
    void setGroundGridVisible(bool visible);
    std::int32_t groundGridSize() const;
    void setGroundGridSize(std::int32_t size);

protected:
    void OnCreate() override;

private:
    Transform* AddChild(const char* name);
    void AddCamera();

    static inline State<Ref<XEditorScene>> s_Instance;

    Ref<XEditorGroundGrid> m_XEditorGroundGrid;
    Ref<Transform> m_GridAssistLineParent;
    std::map<std::string, Ref<XEditorGridAssistLine>> m_GridAssistLine;
    Ref<MMOCamera> m_MMOCamera;
    Ref<Transform> m_CameraRoot;
    Ref<Transform> m_FocusTarget;
};
