#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

class XTextMesh;

/// Reports clicks on links of a text.
class XTextMeshHrefEvent : public Component, public PointerClickHandler
{
    REGISTERED(XTextMeshHrefEvent)

public:
    using HrefClickEvent = Event<std::string, std::string>;

    Ref<HrefClickEvent> onHrefClick = New<HrefClickEvent>(); ///< raised with id and text of the link
    Ref<XTextMesh> xtext;
    bool notlinkIdCallEvent = false; ///< whether clicks next to links are reported, too, with the id "-1"

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnDestroy() override;
};

} // namespace XGUI
