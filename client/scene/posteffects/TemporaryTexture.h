#pragma once

#include "engine/rendering/textures/RenderTexture.h"

/// A texture on the way from one picture to the next. It comes from the pool and goes back there by itself.
class TemporaryTexture
{
public:
    TemporaryTexture(const char* name, const RenderDescription& description)
        : m_texture(RenderTexture::GetTemporary(description))
    {
        m_texture->setName(name);
    }
    ~TemporaryTexture() { RenderTexture::ReleaseTemporary(m_texture); }
    TemporaryTexture(const TemporaryTexture&) = delete;

    operator RenderTexture*() const { return m_texture; }
    RenderTexture* operator->() const { return m_texture; }
    void Swap(TemporaryTexture& other) { std::swap(m_texture, other.m_texture); }

private:
    Ref<RenderTexture> m_texture;
};
