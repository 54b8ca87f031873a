/*
 * Opens an OpenGL ES context in one of two ways: on an SDL window, whose frames Show presents, or
 * through EGL without a window, where Show does nothing and the size is 0. The constructors report
 * trouble only through works(), which Open turns into a Failure. Both ways leave the new context
 * current on the calling thread.
 */
#include "engine/rendering/gl/GlContext.h"

#include "engine/device/Screen.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL.h>

namespace
{
class WindowContext final : public GlContext
{
public:
    explicit WindowContext(SDL_Window* window) : m_window(window), m_context(SDL_GL_CreateContext(window)) {}
    ~WindowContext() override { SDL_GL_DeleteContext(m_context); }

    bool works() const { return m_context; }
    std::pair<int, int> size() const override
    {
        int width = 0, height = 0;
        // Asks for pixels, which can be more than the units of the window's size on dense
        // displays.
        SDL_GL_GetDrawableSize(m_window, &width, &height);
        return {width, height};
    }
    void Show() override
    {
        if (std::exchange(m_interval, Screen::settings.verticalSync) != m_interval)
            SDL_GL_SetSwapInterval(m_interval);
        SDL_GL_SwapWindow(m_window);
    }

private:
    SDL_Window* m_window;
    SDL_GLContext m_context;
    int m_interval = -1; ///< refreshes that a frame lasts
};

class TextureContext final : public GlContext
{
public:
    TextureContext()
    {
        m_display = Display();
        // The API must be bound before a context is created, because EGL makes contexts for the
        // bound one.
        if (!eglInitialize(m_display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API))
            return;
        constexpr EGLint c_version[]{EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
        // The first attempt uses neither a configuration nor a surface. Drivers that do not
        // support this fail here or at eglMakeCurrent, and OpenWithSurface tries again.
        m_context = eglCreateContext(m_display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, c_version);
        if (m_context && eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, m_context))
            m_works = true;
        else
            OpenWithSurface(c_version);
    }
    ~TextureContext() override
    {
        // EGL puts off destroying a context or surface while it is current, so both are released
        // first.
        eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (m_context)
            eglDestroyContext(m_display, m_context);
        if (m_surface)
            eglDestroySurface(m_display, m_surface);
    }

    bool works() const { return m_works; }
    // A width of 0 makes GlDevice::EndFrame skip the copy to the window.
    std::pair<int, int> size() const override { return {0, 0}; }
    void Show() override {}

private:
    static EGLDisplay Display()
    {
        // Needs neither a display server nor a graphics processor.
        auto open =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        // Without a display, EGL lists its client extensions, or gives null if it does not know
        // this query.
        const char* extensions = eglQueryString(EGL_NO_DISPLAY, EGL_EXTENSIONS);
        if (open && extensions && std::strstr(extensions, "EGL_MESA_platform_surfaceless"))
            return open(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        return eglGetDisplay(EGL_DEFAULT_DISPLAY);
    }

    /// Some drivers want a surface, even if nobody looks at it.
    void OpenWithSurface(const EGLint* version)
    {
        constexpr EGLint c_wanted[]{EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE,
                                    EGL_PBUFFER_BIT, EGL_NONE};
        // One pixel is enough, since the pictures are drawn to textures.
        constexpr EGLint c_size[]{EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
        EGLConfig config = nullptr;
        EGLint found = 0;
        if (!eglChooseConfig(m_display, c_wanted, &config, 1, &found) || found == 0)
            return;
        // The first attempt may have made a context that could not become current. It gives way to
        // one made for the same configuration as the surface.
        if (m_context)
            eglDestroyContext(m_display, m_context);
        m_context = eglCreateContext(m_display, config, EGL_NO_CONTEXT, version);
        m_surface = eglCreatePbufferSurface(m_display, config, c_size);
        m_works = m_context && m_surface && eglMakeCurrent(m_display, m_surface, m_surface, m_context);
    }

    EGLDisplay m_display = EGL_NO_DISPLAY;
    EGLContext m_context = EGL_NO_CONTEXT;
    EGLSurface m_surface = EGL_NO_SURFACE;
    bool m_works = false;
};
} // namespace

Result<std::unique_ptr<GlContext>> GlContext::Open(SDL_Window* window)
{
    if (window)
    {
        auto context = std::make_unique<WindowContext>(window);
        if (context->works())
            return std::unique_ptr<GlContext>(std::move(context));
        return Failure{std::string("The window cannot show OpenGL ES 3: ") + SDL_GetError()};
    }
    auto context = std::make_unique<TextureContext>();
    if (context->works())
        return std::unique_ptr<GlContext>(std::move(context));
    return Failure{"There is no OpenGL ES 3 on this machine"};
}
