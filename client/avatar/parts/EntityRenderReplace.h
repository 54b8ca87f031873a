#pragma once

#include "engine/objects/Transform.h"

namespace RirUdero
{

/// Shows one of two children of a model: the source, or its replacement.
class EntityRenderReplace : public Component
{
    REGISTERED(EntityRenderReplace)

public:
    /// The one on that object, or a new one. None for none.
    static EntityRenderReplace* Get(Transform* target);
    /// Shows the source again.
    static void Revert(Transform* target);

    void InitRenderName(const std::string& srcName, const std::string& replaceName);
    /// 0 shows the source, 1 the replacement.
    void SetRenderActive(std::int32_t index);
    /// The shape belongs to the one that is not shown.
    bool IsReplaced(const Transform& shape) const;

private:
    Ref<Transform> srcTrans;
    Ref<Transform> replaceTrans;
};

} // namespace RirUdero
