/*
 * Hands out material copies that carry a stencil setting, and counts their users in one static
 * list. Add finds or makes the copy for a base material, value and comparison; Remove gives up one
 * use and hands back the base. Each Add that returned a copy needs its own Remove, as the last one
 * destroys the copy.
 */
#include "client/scene/loaders/ModelStencilMaterial.h"

#include "client/scene/loaders/ModelStencilUtility.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

REGISTER(ModelStencilMaterial)
{
    c.Operation<&ModelStencilMaterial::Add>("Add");
    c.Operation<&ModelStencilMaterial::Remove>("Remove");
    c.Operation<&ModelStencilMaterial::ClearAll>("ClearAll");
}

Ref<Material> ModelStencilMaterial::Add(Ref<Material> baseMat, std::int32_t stencilID,
                                        CompareFunction compareFunction)
{
    if (stencilID <= 0 || !baseMat)
        return baseMat;
    for (MatEntry& entry : m_List)
        if (entry.baseMat == baseMat && entry.stencilId == stencilID &&
            entry.compareFunction == compareFunction)
        {
            // A second user with the same three settings raises the count to 2, so the copy
            // outlives the first Remove.
            ++entry.count;
            return entry.customMat;
        }
    const Ref<Material> custom = baseMat->Copy();
    const EnumValue* comparison =
        ClassOf<CompareFunction>().FindValue(static_cast<std::int64_t>(compareFunction));
    custom->setName(Format("Model Stencil Id:{0} Comp:{1} ({2})", stencilID,
                           comparison ? comparison->name : std::string_view(), baseMat->name()));
    ModelStencilUtility::Set(*custom, stencilID, compareFunction, baseMat->renderQueue());
    m_List.push_back({baseMat, custom, stencilID, compareFunction, 1});
    return custom;
}

Ref<Material> ModelStencilMaterial::Remove(Material* customMat)
{
    auto entry = std::ranges::find(m_List.stored(), customMat,
                                   [](const MatEntry& each) { return each.customMat.get(); });
    if (!customMat || entry == m_List.end())
        return nullptr;
    // Read before the erase below, which ends the entry.
    const Ref<Material> original = entry->baseMat;
    if (--entry->count <= 0)
    {
        Destroy(entry->customMat);
        m_List.erase(entry);
    }
    return original;
}

void ModelStencilMaterial::ClearAll()
{
    // The list is emptied first and counts are ignored; Remove returns null for these copies
    // afterwards.
    for (const MatEntry& entry : std::exchange(m_List.stored(), {}))
        Destroy(entry.customMat);
}
