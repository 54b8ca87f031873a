#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/materials/CompareFunction.h"
#include "engine/rendering/materials/Material.h"

/// Copies of materials that show only where the stencil fits, shared by all who want the same.
class ModelStencilMaterial
{
public:
    REGISTERED_VALUE(ModelStencilMaterial)

    /// The material itself for a number that is not positive.
    static Ref<Material> Add(Ref<Material> baseMat, std::int32_t stencilID, CompareFunction compareFunction);
    /// Gives the copy back for one user, and gets its original; none when it is no such copy.
    static Ref<Material> Remove(Material* customMat);
    static void ClearAll();

private:
    struct MatEntry
    {
        Ref<Material> baseMat;
        Ref<Material> customMat;
        std::int32_t stencilId = 0;
        CompareFunction compareFunction = CompareFunction::Always;
        std::int32_t count = 0; ///< who uses the copy
    };
    static inline State<std::vector<MatEntry>> m_List;
};
