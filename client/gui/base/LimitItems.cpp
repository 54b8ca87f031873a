#include "client/gui/base/LimitItems.h"

#include "client/core/XLogger.h"

void LimitItems(int& count, const Component& widget)
{
    constexpr int c_most = 10'000;
    if (count <= c_most)
        return;
    XLogger::ERROR_Format("{0} \"{1}\" takes {2} items at most, not {3}", widget.classRecord().name(),
                          widget.name(), c_most, count);
    count = c_most;
}
