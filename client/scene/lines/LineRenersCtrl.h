#pragma once

#include "engine/rendering/renderers/LineRenderer.h"

/// Moves one point of all lines below the object.
class LineRenersCtrl : public Component
{
    REGISTERED(LineRenersCtrl)

public:
    using Lines = std::vector<Ref<LineRenderer>>;

    /// Returns the lines that existed at the first call.
    const Lines& lineRenders();
    bool useWorldSpace() const { return m_useWorldSpace; }
    void setUseWorldSpace(bool inWorld);
    /// Lines without that point don't change.
    void SetPosition(std::int32_t index, float x, float y, float z);

private:
    std::optional<Lines> m_lineRenders;
    bool m_useWorldSpace = false;
};
