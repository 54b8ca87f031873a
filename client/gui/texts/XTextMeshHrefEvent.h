#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

class XTextMesh;

/// Tells which link of a text was clicked.
class XTextMeshHrefEvent : public Component, public PointerClickHandler
{
    REGISTERED(XTextMeshHrefEvent)

public:
    using HrefClickEvent = Event<std::string, std::string>;

    Ref<HrefClickEvent> onHrefClick = New<HrefClickEvent>(); ///< with the link's id and text
    Ref<XTextMesh> xtext;
    bool notlinkIdCallEvent = false; ///< clicks beside the links count too, with the id "-1"

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnDestroy() override;
};

} // namespace XGUI
