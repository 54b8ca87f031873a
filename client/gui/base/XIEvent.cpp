#include "client/gui/base/XIEvent.h"

#include "engine/objects/Component.h"
#include "engine/objects/Register.h"

REGISTER(XIEvent)
{
    // Scripts hold the widget as an object, where this second base has another address.
    c.Operation<[](const Ref<Component>& widget)
                {
                    if (auto* events = dynamic_cast<XIEvent*>(widget.get()))
                        events->ClearEvent();
                }>("ClearEvent");
}
