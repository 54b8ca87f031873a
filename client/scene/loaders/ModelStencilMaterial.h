#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/materials/CompareFunction.h"
#include "engine/rendering/materials/Material.h"

/// Material copies that are drawn by the stencil value only. Users with the same settings share a copy.
class ModelStencilMaterial
{
public:
    REGISTERED_VALUE(ModelStencilMaterial)

    /// Returns the material itself when `stencilID` is not positive.
    static Ref<Material> Add(Ref<Material> baseMat, std::int32_t stencilID, CompareFunction compareFunction);
    /// Releases one use of the copy and returns the original material; null for a material that is no such copy.
    static Ref<Material> Remove(Material* customMat);
    static void ClearAll();

private:
    struct MatEntry
    {
        Ref<Material> baseMat;
        Ref<Material> customMat;
        std::int32_t stencilId = 0;
        CompareFunction compareFunction = CompareFunction::Always;
        std::int32_t count = 0; ///< users of the copy
    };
    static inline State<std::vector<MatEntry>> m_List;
};
