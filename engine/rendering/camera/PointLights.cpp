/*
 * Chooses the point and spot lights for a view and packs them for the shaders. Lights that cannot
 * reach it are skipped, the others are ranked by a rough brightness, and the strongest fill the
 * span. Entries past the returned number stay untouched.
 */
#include "engine/rendering/camera/PointLights.h"

#include "engine/rendering/light/Light.h"

std::size_t FindPointLights(const View& view, std::span<PointLight> into)
{
    static std::vector<std::pair<float, const Light*>> s_seen;
    s_seen.clear();
    for (const Light* light : Light::active())
    {
        const Vector3 place = light->transform()->position();
        if (light->type == LightType::Directional || !(light->intensity > 0) || !(light->range > 0) ||
            !(light->cullingMask & view.cullingMask) || !Overlaps(view.frustum, place, light->range))
            continue;
        // At least 1, so that a light at the eye does not get an endless score. Intensity 2, range
        // 10 and distance 5 score 4.
        const float away = std::max(glm::distance(place, view.eye), 1.0f);
        s_seen.emplace_back(light->intensity * light->range / away, light);
    }
    const std::size_t count = std::min(s_seen.size(), into.size());
    std::partial_sort(s_seen.begin(), s_seen.begin() + count, s_seen.end(), std::greater());
    for (std::size_t i = 0; i < count; ++i)
    {
        const Light& light = *s_seen[i].second;
        const Color color = light.color;
        into[i].positionAndRange = Vector4(light.transform()->position(), 1 / (light.range * light.range));
        into[i].color = Vector4(color.r, color.g, color.b, 1) * light.intensity.Get();
        // A spot angle of 90 degrees gives cos 45, about 0.71. No cosine is as low as -2, which
        // marks the lights without a cone.
        const float half = glm::radians(std::clamp(light.spotAngle, 1.0f, 179.0f) / 2);
        into[i].directionAndCone =
            Vector4(light.transform()->forward(), light.type == LightType::Spot ? std::cos(half) : -2);
    }
    return count;
}
