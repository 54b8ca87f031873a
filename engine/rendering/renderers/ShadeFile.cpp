// Content files of baked shadows. They say in which scene the sun throws them, and onto what:
//
//     {"scene": "worlds/town.scene", "ground": "Street", "size": 1024}
//
// The file gives a picture that lies on the ground's mesh by its second coordinates, white where the sun comes
// through. The ground's material names it as `_ShadeTex`. Whatever has `castsShadows` off lets the sun pass.

#include "engine/assets/AssetKinds.h"
#include "engine/assets/JsonReader.h"
#include "engine/assets/SceneFile.h"
#include "engine/io/Json.h"
#include "engine/objects/Register.h"
#include "engine/rendering/light/Light.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/rendering/textures/Picture.h"

#include <nlohmann/json.hpp>

// Pack starts from these values, lets the JsonReader write over them, checks the size and hands
// the recipe to Bake.
struct ShadeRecipe
{
    std::string scene, ground;
    std::int32_t size = 1024; ///< of the square picture

    REGISTERED_VALUE(ShadeRecipe)
};

REGISTER(ShadeRecipe)
{
    c.Field<&ShadeRecipe::scene>("scene");
    c.Field<&ShadeRecipe::ground>("ground");
    c.Field<&ShadeRecipe::size>("size");
}

namespace
{
constexpr float c_cell = 0.08f;     ///< metres between two rays of the sun
constexpr float c_softness = 0.16f; ///< metres to each side over which an edge fades

using Triangle = std::array<Vector3, 3>;

/// Calls `fill` for each whole place inside the triangle's x and y, with the z there.
template <class Fill>
void Cover(const Triangle& corners, int width, int height, Fill fill)
{
    const auto [a, b, c] = corners;
    // Twice the signed area. Its sign follows the winding, and the weights below are divided by
    // it, so both windings work.
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    // The negated test also returns for a NaN area, besides triangles seen edge-on, which would
    // lead to a division by zero.
    if (!(std::abs(area) > 1e-9f))
        return;
    const Vector3 low = glm::min(a, glm::min(b, c)), high = glm::max(a, glm::max(b, c));
    const int right = static_cast<int>(std::min(high.x, float(width - 1)));
    const int top = static_cast<int>(std::min(high.y, float(height - 1)));
    // A low edge at 2.3 starts at 3 and a high edge at 5.7 ends at 5. The limits 0, width - 1 and
    // height - 1 let `fill` index its array without a check.
    for (int y = static_cast<int>(std::ceil(std::max(low.y, 0.0f))); y <= top; ++y)
        for (int x = static_cast<int>(std::ceil(std::max(low.x, 0.0f))); x <= right; ++x)
        {
            const float ofB = ((x - a.x) * (c.y - a.y) - (y - a.y) * (c.x - a.x)) / area;
            const float ofC = ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x)) / area;
            // The weights of a, b and c add up to 1, and inside none is negative. The small
            // tolerance lets two triangles both take a place on their shared edge, so that
            // rounding leaves no gap.
            if (ofB >= -1e-4f && ofC >= -1e-4f && ofB + ofC <= 1 + 1e-4f)
                fill(x, y, 1 - ofB - ofC, ofB, ofC);
        }
}

/// The first thing that each ray of the sun meets.
class SunRays
{
public:
    // Builds a depth map: turns a copy of the casters into the sun's space, finds their extent,
    // then keeps for each cell the smallest z that a triangle has there. x and y count cells,
    // while z stays in metres.
    SunRays(const Light& sun, const std::vector<Triangle>& casters)
        : m_toSun(glm::inverse(glm::mat3_cast(sun.transform()->rotation())))
    {
        Vector3 low(1e9f), high(-1e9f);
        std::vector<Triangle> seen = casters;
        for (Triangle& triangle : seen)
            for (Vector3& corner : triangle)
            {
                corner = m_toSun * corner / Vector3(c_cell, c_cell, 1);
                low = glm::min(low, corner);
                high = glm::max(high, corner);
            }
        if (seen.empty())
            return;
        // Fewer than 8192 cells of 0.08 metres allow about 655 metres to a side and keep the map
        // within 256 MiB. The negated test refuses NaN too.
        if (!(high.x - low.x < c_max && high.y - low.y < c_max))
            throw JsonError("the scene is too wide for baked shadows");
        m_from = {low.x, low.y, 0};
        // The extra cell holds the far edge: an extent of 10.4 gives 11 cells, 0 to 10.
        m_width = static_cast<int>(high.x - low.x) + 1;
        m_height = static_cast<int>(high.y - low.y) + 1;
        m_depths.assign(std::size_t(m_width) * m_height, INFINITY);
        for (Triangle& triangle : seen)
        {
            for (Vector3& corner : triangle)
                corner -= m_from;
            Cover(triangle, m_width, m_height,
                  [&](int x, int y, float ofA, float ofB, float ofC)
                  {
                      float& depth = m_depths[std::size_t(y) * m_width + x];
                      depth =
                          std::min(depth, triangle[0].z * ofA + triangle[1].z * ofB + triangle[2].z * ofC);
                  });
        }
    }

    /// The share of the sun's light that comes to a place.
    float At(Vector3 place) const
    {
        // Takes the same steps as the corners in the constructor, or the lookup would miss the
        // right cell.
        place = m_toSun * place / Vector3(c_cell, c_cell, 1) - m_from;
        // 0.16 / 0.08 gives 2, so 5 by 5 cells are asked. If 10 of the 25 are blocked, the share
        // is 15 / 25 = 0.6.
        constexpr int c_around = static_cast<int>(c_softness / c_cell);
        int free = 0, all = 0;
        for (int y = -c_around; y <= c_around; ++y)
            for (int x = -c_around; x <= c_around; ++x, ++all)
                free += DepthAt(place.x + float(x), place.y + float(y)) > place.z;
        return float(free) / float(all);
    }

private:
    static constexpr float c_max = 8192;

    float DepthAt(float x, float y) const
    {
        // Outside the map, or without casters, nothing blocks the sun. The test must come before
        // the cast, because a negative float cannot be turned into a std::size_t.
        const bool isInside = x >= 0 && y >= 0 && x < float(m_width) && y < float(m_height);
        return isInside ? m_depths[std::size_t(y) * m_width + std::size_t(x)] : INFINITY;
    }

    glm::mat3 m_toSun; ///< its rays go along z
    Vector3 m_from{0};
    int m_width = 0, m_height = 0;
    std::vector<float> m_depths;
};

// Adds world triangles in the order of the index list, which Bake relies on to match the ground's
// triangles with their second coordinates. The renderer must have a mesh.
void AddTriangles(const MeshRenderer& renderer, std::vector<Triangle>& to)
{
    const Mesh& mesh = *renderer.mesh();
    const std::vector<std::uint32_t> corners = mesh.triangles();
    auto place = [&](std::size_t i)
    { return renderer.transform()->TransformPoint(mesh.vertices()[corners[i]]); };
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
        to.push_back({place(i), place(i + 1), place(i + 2)});
}

// Finds the sun and the ground, gathers the casters, then covers the picture with the ground's
// triangles and asks SunRays about the world position under each covered pixel. The first
// directional light found is the sun.
std::string Bake(const ShadeRecipe& recipe, const std::vector<Ref<SceneObject>>& roots)
{
    const MeshRenderer* ground = nullptr;
    const Light* sun = nullptr;
    std::vector<Triangle> casters;
    for (const Ref<SceneObject>& root : roots)
    {
        root->ForEachInChildren<Light>(
            false,
            [&](const Light& light) { sun = !sun && light.type == LightType::Directional ? &light : sun; });
        root->ForEachInChildren<MeshRenderer>(false,
                                              [&](const MeshRenderer& renderer)
                                              {
                                                  // The ground is no caster: its own depth would
                                                  // nearly equal the tested one, and rounding would
                                                  // speckle it with shadow. Of several objects with
                                                  // this name, the last one found is used.
                                                  if (renderer.sceneObject()->name() == recipe.ground)
                                                      ground = &renderer;
                                                  else if (renderer.castsShadows && renderer.mesh())
                                                      AddTriangles(renderer, casters);
                                              });
    }
    const Mesh* mesh = ground ? ground->mesh() : nullptr;
    if (!sun || !mesh || mesh->uv2().empty() || mesh->uv2().size() != mesh->vertices().size())
        throw JsonError("the scene " + recipe.scene + " needs a sun, and a mesh with uv2 on \"" +
                        recipe.ground + '"');

    const SunRays rays(*sun, casters);
    const std::vector<Vector2>& uv = ground->mesh()->uv2();
    const std::vector<std::uint32_t> corners = ground->mesh()->triangles();
    std::vector<Triangle> surface;
    AddTriangles(*ground, surface);
    std::vector<Color32> pixels(std::size_t(recipe.size) * recipe.size);
    for (std::size_t i = 0; i < surface.size(); ++i)
    {
        Triangle onPicture;
        // Pixel i has its middle at (i + 0.5) / size. Taking away the half puts that middle on a
        // whole place, as Cover visits: at size 1024, 0.5 / 1024 becomes 0.
        for (std::size_t k = 0; k < 3; ++k)
            onPicture[k] = Vector3(uv[corners[i * 3 + k]] * float(recipe.size) - 0.5f, 0);
        Cover(onPicture, recipe.size, recipe.size,
              [&](int x, int y, float ofA, float ofB, float ofC)
              {
                  const float light =
                      rays.At(surface[i][0] * ofA + surface[i][1] * ofB + surface[i][2] * ofC);
                  pixels[std::size_t(y) * recipe.size + x] = ToColor32({light, light, light, 1});
              });
    }
    return Pictures::EncodePng(recipe.size, recipe.size, pixels, false);
}

std::string Pack(const AssetFile& file)
{
    Result<nlohmann::json> json = ParseJson(file.bytes);
    if (!json)
        throw JsonError(json.error());
    ShadeRecipe recipe;
    JsonReader reader;
    reader.refuseUnknown = true;
    reader.Read(*json, TypeOf<ShadeRecipe>(), &recipe);
    // Checked before Bake, which allocates size * size pixels.
    if (recipe.size < 1 || recipe.size > 4096)
        throw JsonError("the size of baked shadows goes from 1 to 4096");
    Ref<Object> scene = file.references->Open(recipe.scene, ClassOf<SceneFile>());
    if (!scene)
        throw JsonError("the scene " + recipe.scene + " must come after its shadows");
    // The new Scene is a temporary that lives until the end of this statement, and so until Bake
    // has returned.
    return Bake(recipe, static_cast<SceneFile&>(*scene).Make(*New<Scene>()));
}

AssetMaker Read(AssetFile file)
{
    Result<Picture> decoded = Pictures::Decode(file.bytes);
    if (!decoded)
        throw std::runtime_error(decoded.error());
    auto picture = std::make_shared<Picture>(*std::move(decoded));
    return [picture, name = file.objectName()](AssetObjects& made)
    {
        Ref<Texture> texture = New<Texture>(1, 1, picture->format, true);
        // The pixels are moved out of the shared picture, so the function is good for one call.
        texture->Replace(picture->width, picture->height, std::move(picture->pixels), picture->format);
        texture->setName(name);
        texture->wrapMode = TextureWrap::Clamp;
        made.push_back(texture);
    };
}

const bool s_kind =
    AssetKinds::Add({.extensions = {".shade"}, .gives = {&ClassOf<Texture>}, .pack = &Pack, .read = &Read});
} // namespace
