/*
 * Searches the clicked text for a link and passes the result to the listeners.
 * `XTextMesh::OnHrefClick` supplies the text and the setting for clicks beside links.
 */
#include "client/gui/texts/XTextMeshHrefEvent.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTextMeshHrefEvent, Component)
{
    c.Field<&XTextMeshHrefEvent::onHrefClick>("onHrefClick");
    c.Field<&XTextMeshHrefEvent::xtext>("xtext");
    c.Field<&XTextMeshHrefEvent::notlinkIdCallEvent>("notlinkIdCallEvent");
    c.Operation<&XTextMeshHrefEvent::OnPointerClick>("OnPointerClick");
}

void XTextMeshHrefEvent::OnPointerClick(PointerEvent& event)
{
    std::string id = "-1", text;
    bool isLink = xtext && xtext->FindLink(event.position, event.enterCamera(), id, text);
    if (onHrefClick && (isLink || notlinkIdCallEvent))
        onHrefClick->Invoke(id, text);
}

void XTextMeshHrefEvent::OnDestroy()
{
    // Callers of `XTextMesh::OnHrefClick` may still hold the event, so dropping the reference
    // alone would leave its listeners attached.
    if (onHrefClick)
        onHrefClick->RemoveAllListeners();
    onHrefClick = nullptr;
}
