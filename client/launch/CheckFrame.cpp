/*
 * Counts its updates and destroys the component itself at the second one.
 */
#include "client/launch/CheckFrame.h"

#include "engine/objects/Register.h"

REGISTER(CheckFrame, Component)
{
    c.Field<&CheckFrame::frameCnt>("frameCnt");
}

void CheckFrame::Update()
{
    if (frameCnt < 2 && ++frameCnt == 2)
        Destroy(this);
}
