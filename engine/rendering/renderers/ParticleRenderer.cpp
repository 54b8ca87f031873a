/*
 * Draws the particles of the system on the same object as squares that face the camera. For each
 * view it fetches the particles, builds four corners for each and adds them all as a single draw.
 * Without an enabled system or any particles it adds nothing.
 */
#include "engine/rendering/renderers/ParticleRenderer.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/BuiltIn.h"

REGISTER(ParticleRenderer, Renderer)
{
    c.Field<&ParticleRenderer::maskInteraction>("maskInteraction");
}

Bounds ParticleRenderer::bounds() const
{
    auto* system = sceneObject()->GetComponent<ParticleSystem>();
    return system ? Transformed(system->reach(), transform()->localToWorld()) : Renderer::bounds();
}

void ParticleRenderer::AddDraws(const View& view, DrawList& list)
{
    auto* system = sceneObject()->GetComponent<ParticleSystem>();
    if (!system || !system->enabled())
        return;
    system->GetParticles(m_particles);
    if (m_particles.empty())
        return;
    Vector3 right = view.camera->transform()->right(), up = view.camera->transform()->up();
    Vector3 scale = glm::abs(transform()->lossyScale());
    // Squares have one size for both directions, so the largest axis counts: a scale of (1, 2, 3)
    // gives 3, and a particle of size 0.5 reaches 0.75 from its center.
    float factor = std::max({scale.x, scale.y, scale.z});
    Color32 color = ToColor32(system->startColor);
    m_quads.resize(m_particles.size() * 4);
    for (std::size_t i = 0; i < m_particles.size(); ++i)
    {
        Vector3 center = transform()->TransformPoint(m_particles[i].position);
        float half = m_particles[i].size * factor / 2;
        constexpr Vector2 c_corners[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
        for (int k = 0; k < 4; ++k)
        {
            // Particle 2 fills the vertices 8 to 11; the order of the corners has to suit the
            // shared quad triangles.
            Vertex& corner = m_quads[i * 4 + k];
            corner.position = center + (right * c_corners[k].x + up * c_corners[k].y) * half;
            corner.color = color;
            // Maps corner coordinates from -1 and 1 to 0 and 1, so each particle shows the whole
            // texture.
            corner.uv0 = {c_corners[k].x / 2 + 0.5f, c_corners[k].y / 2 + 0.5f, 0, 0};
        }
    }
    Draw draw = Prepare(view);
    // The corners are already in world space.
    draw.localToWorld = Matrix4(1);
    draw.vertices = m_quads;
    draw.triangles = BuiltIn::QuadTriangles(m_particles.size());
    draw.material = sharedMaterial() ? sharedMaterial() : BuiltIn::sprite();
    draw.mask = maskInteraction;
    list.Add(draw);
}
