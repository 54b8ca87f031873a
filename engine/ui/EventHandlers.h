#pragma once

class PointerEvent;

// What components derive from to get an event. It goes to the nearest object, from the one hit upwards, with an
// enabled component that handles its kind.

#define EVENT_HANDLER(Interface, Operation)                                                                  \
    class Interface                                                                                          \
    {                                                                                                        \
    public:                                                                                                  \
        virtual ~Interface() = default;                                                                      \
        virtual void Operation(PointerEvent& event) = 0;                                                     \
    };

EVENT_HANDLER(PointerEnterHandler, OnPointerEnter) ///< reaches every object above the one entered
EVENT_HANDLER(PointerExitHandler, OnPointerExit)
EVENT_HANDLER(PointerDownHandler, OnPointerDown)
EVENT_HANDLER(PointerUpHandler, OnPointerUp)
EVENT_HANDLER(PointerClickHandler, OnPointerClick)
EVENT_HANDLER(PotentialDragHandler, OnPotentialDrag) ///< a press that may become a drag
EVENT_HANDLER(BeginDragHandler, OnBeginDrag)
EVENT_HANDLER(DragHandler, OnDrag) ///< without it, the other three drag events do not come
EVENT_HANDLER(EndDragHandler, OnEndDrag)
EVENT_HANDLER(ScrollHandler, OnScroll)
EVENT_HANDLER(SelectHandler, OnSelect)
EVENT_HANDLER(DeselectHandler, OnDeselect)
EVENT_HANDLER(SubmitHandler, OnSubmit)

#undef EVENT_HANDLER
