/*
 * Lets a camera draw into a shared texture and shows that in an image. OnEnable makes the texture
 * on first need and hides the image, and AfterRender reveals it once something is drawn. The hooks
 * around each rendering switch the projected shadows off and back.
 */
#include "client/scene/loaders/TalkBackground.h"

#include "client/scene/look/ProjectedShadows.h"
#include "engine/device/Screen.h"
#include "engine/objects/Register.h"

REGISTER(TalkBackground, Component)
{
    c.Static<&TalkBackground::s_RenderTexture>("s_RenderTexture");
    c.Field<&TalkBackground::rawImage>("rawImage");
    c.Field<&TalkBackground::format>("format");
    c.Field<&TalkBackground::isUpdate>("isUpdate");
    c.Field<&TalkBackground::material>("material");
    c.Field<&TalkBackground::scale>("scale");
    c.Property<&TalkBackground::camera>("camera");
}

static void SetOpacity(RawImage& image, float alpha)
{
    const Color color = image.color();
    image.setColor({color.r, color.g, color.b, alpha});
}

void TalkBackground::OnCreate()
{
    m_camera = GetComponent<Camera>();
    if (m_camera)
        m_camera->useOcclusionCulling = false;
}

void TalkBackground::OnEnable()
{
    if (!m_camera)
        return;
    m_camera->setEnabled(true);
    if (!s_RenderTexture)
    {
        // Sides are capped one by one: 1920x1080 gives 1280x720. The format comes from the
        // component that gets here first.
        s_RenderTexture =
            New<RenderTexture>(std::min(Screen::width(), 1280), std::min(Screen::height(), 720), 16, format);
        s_RenderTexture->setName("TalkBackground");
    }
    // A camera with its own target keeps it, and the image shows that one.
    if (!m_camera->target())
        m_camera->setTarget(s_RenderTexture);
    if (!rawImage)
        return;
    SetOpacity(*rawImage, 0); // until there is a picture
    rawImage->setTexture(m_camera->target());
}

void TalkBackground::Update()
{
    if (m_camera)
        m_camera->setEnabled(isUpdate);
}

void TalkBackground::BeforeRender()
{
    // The result is kept and handed back in AfterRender, so shadows hidden before stay hidden.
    if (ProjectedShadows::SetVisible)
        m_shadowVisibleTemp = ProjectedShadows::SetVisible(false);
}

void TalkBackground::AfterRender()
{
    if (ProjectedShadows::SetVisible)
        ProjectedShadows::SetVisible(m_shadowVisibleTemp);
    if (rawImage)
        SetOpacity(*rawImage, 1);
}

void TalkBackground::OnDestroy()
{
    // The shared texture itself stays for other cameras.
    if (m_camera)
        m_camera->setTarget(nullptr);
}
