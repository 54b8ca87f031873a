/*
 * Forces an item count into the range from 0 to 10,000, in place.
 */
#include "client/gui/base/LimitItems.h"

#include "client/core/XLogger.h"

void LimitItems(int& count, const Component& widget)
{
    constexpr int c_max = 10'000;
    count = std::max(count, 0);
    if (count <= c_max)
        return;
    // Logged before the cut, so that 12,000 is reported as such and then becomes 10,000.
    XLogger::ERROR_Format("{0} \"{1}\" takes {2} items at most, not {3}", widget.classRecord().name(),
                          widget.name(), c_max, count);
    count = c_max;
}
