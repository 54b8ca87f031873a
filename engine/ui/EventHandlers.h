#pragma once

class PointerEvent;

// Interfaces for events. An event goes to the nearest object, from the one hit upwards, with an
// enabled component that implements the interface.

#define EVENT_HANDLER(Interface, Operation)                                                                  \
    class Interface                                                                                          \
    {                                                                                                        \
    public:                                                                                                  \
        virtual ~Interface() = default;                                                                      \
        virtual void Operation(PointerEvent& event) = 0;                                                     \
    };

EVENT_HANDLER(PointerEnterHandler, OnPointerEnter) ///< called for every object above the entered one, too
EVENT_HANDLER(PointerExitHandler, OnPointerExit)
EVENT_HANDLER(PointerDownHandler, OnPointerDown)
EVENT_HANDLER(PointerUpHandler, OnPointerUp)
EVENT_HANDLER(PointerClickHandler, OnPointerClick)
EVENT_HANDLER(PotentialDragHandler, OnPotentialDrag) ///< a press that may become a drag
EVENT_HANDLER(BeginDragHandler, OnBeginDrag)
EVENT_HANDLER(DragHandler, OnDrag) ///< required for the other three drag events
EVENT_HANDLER(EndDragHandler, OnEndDrag)
EVENT_HANDLER(ScrollHandler, OnScroll)
EVENT_HANDLER(SelectHandler, OnSelect)
EVENT_HANDLER(DeselectHandler, OnDeselect)
EVENT_HANDLER(SubmitHandler, OnSubmit)

#undef EVENT_HANDLER
