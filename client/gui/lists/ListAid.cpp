/*
 * Looks for the list and the scroll view at creation, and once more in Start if one of them was
 * missing.
 */
#include "client/gui/lists/ListAid.h"

#include "client/gui/lists/XListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(ListAid, Component) {}

void ListAid::OnCreate()
{
    FindParts();
}

void ListAid::FindParts()
{
    m_XListView = GetComponent<XListView>();
    m_XScrollRect = GetComponent<XScrollRect>();
    // Runs again from Start when the view was there but the list was not, so FollowView must
    // tolerate a second call.
    if (m_XScrollRect)
        FollowView();
}

void ListAid::Start()
{
    if (!m_XListView || !m_XScrollRect)
        FindParts();
}
