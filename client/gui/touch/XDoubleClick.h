#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

/// Reports the number of quick successive clicks, a quarter of a second after the first one.
class XDoubleClick : public UIElement, public PointerClickHandler
{
    REGISTERED(XDoubleClick)

public:
    Action<std::int32_t /*count*/> onClickCount;

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnDestroy() override;

private:
    void onClicks();

    std::int32_t clickCount = 0;
};

} // namespace XGUI
