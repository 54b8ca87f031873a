#include "client/gui/base/EndTyping.h"

#include "engine/ui/EventSystem.h"

void EndTyping(const SceneObject* row)
{
    EventSystem* system = EventSystem::current();
    const SceneObject* selected = system ? system->selectedObject() : nullptr;
    if (row && selected && selected->transform()->IsChildOf(row->transform()))
        system->SetSelected(nullptr);
}
