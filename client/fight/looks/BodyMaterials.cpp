#include "client/fight/looks/BodyMaterials.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(BodyMaterials, Component) {}

const BodyMaterials::Materials& BodyMaterials::Of(Renderer& body)
{
    const auto* worn = body.GetComponent<BodyMaterials>();
    return worn && worn->Lasts(body) ? worn->m_own : body.materials();
}

BodyMaterials::Materials BodyMaterials::PutOn(Renderer& body, Counted& owner, Material& pattern)
{
    auto* worn = EngineExtension::TryAddComponent<BodyMaterials>(*body.sceneObject());
    const Ref<Counted> kept = &owner;
    if (!worn->Lasts(body))
    {
        worn->m_layers.clear();
        worn->m_own = body.materials();
    }
    std::erase_if(worn->m_layers, [&](const Layer& layer) { return layer.owner == &owner; });
    Materials patterns;
    for (const Ref<Material>& own : worn->m_own)
        patterns.emplace_back(own ? &pattern : nullptr);
    body.setSharedMaterials(std::move(patterns));
    const Materials& copies = body.materials();
    for (std::size_t i = 0; i < copies.size(); ++i)
        if (copies[i])
            copies[i]->setMainTexture(worn->m_own[i]->mainTexture());
    worn->m_layers.push_back({kept, copies});
    return copies;
}

void BodyMaterials::TakeOff(Renderer& body, const Counted& owner)
{
    auto* worn = body.GetComponent<BodyMaterials>();
    if (!worn)
        return;
    const bool isSeen = worn->Lasts(body);
    const auto at =
        std::ranges::find(worn->m_layers, &owner, [](const Layer& layer) { return layer.owner.get(); });
    if (at == worn->m_layers.end())
        return;
    const Layer last = std::move(*at); // its owner may end with it
    worn->m_layers.erase(at);
    if (isSeen)
        body.setSharedMaterials(worn->m_layers.empty() ? worn->m_own : worn->m_layers.back().materials);
    else
        worn->m_layers.clear();
}
