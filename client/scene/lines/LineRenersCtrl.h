#pragma once

#include "engine/rendering/renderers/LineRenderer.h"

/// Moves the same point of all lines below its object.
class LineRenersCtrl : public Component
{
    REGISTERED(LineRenersCtrl)

public:
    using Lines = std::vector<Ref<LineRenderer>>;

    /// Those that were there when it was first asked.
    const Lines& lineRenders();
    bool useWorldSpace() const { return m_useWorldSpace; }
    void setUseWorldSpace(bool inWorld);
    /// Lines without that point stay as they are.
    void SetPosition(std::int32_t index, float x, float y, float z);

private:
    std::optional<Lines> m_lineRenders;
    bool m_useWorldSpace = false;
};
