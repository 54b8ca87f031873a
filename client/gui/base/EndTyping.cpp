#include "client/gui/base/EndTyping.h"

#include "engine/ui/EventSystem.h"
#include "engine/ui/InputFieldBase.h"

void EndTyping(const SceneObject* row)
{
    EventSystem* system = EventSystem::current();
    const SceneObject* selected = system ? system->selectedObject() : nullptr;
    if (!row || !selected || !selected->transform()->IsChildOf(row->transform()))
        return;
    // A field may insist on going on, but not while it is switched off.
    const Ref<InputFieldBase> field = selected->GetComponent<InputFieldBase>();
    const bool isTyping = field && field->isFocused();
    if (isTyping)
        field->setEnabled(false);
    system->SetSelected(nullptr);
    if (isTyping && field)
        field->setEnabled(true);
}
