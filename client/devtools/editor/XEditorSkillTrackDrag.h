#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/UIElement.h"

class Camera;

/// A bar on a track that is moved by its middle and made longer or shorter by its ends. Its pivot is at its left end.
class XEditorSkillTrackDrag : public UIElement,
                              public BeginDragHandler,
                              public DragHandler,
                              public EndDragHandler
{
    REGISTERED(XEditorSkillTrackDrag)

public:
    float marginsDis = 20; ///< how far each end reaches
    float minWidth = 100;
    Action<std::int32_t> onDragChange; ///< 1 the left end, 2 the right end, 3 all of it has moved

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void Start() override;
    void OnDestroy() override;

private:
    enum Part : std::int32_t
    {
        Left = 1,
        Right = 2,
        Whole = 3
    };
    Camera* CameraFor(const PointerEvent& event) const;

    Part m_dragged = Whole;
    Vector2 m_PressPos{0};
    Ref<Camera> m_RootCamera;
};
