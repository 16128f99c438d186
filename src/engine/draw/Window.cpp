#include "engine/draw/Window.h"

#include "engine/device/Clock.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/draw/Texture.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <SDL.h>
#include <SDL_syswm.h>
#include <stdexcept>
#include <string_view>
#include <thread>
#include <unistd.h>
#include <utility>

namespace lantern {

namespace {

constexpr int ReleaseInterval = 60; // frames
constexpr Vec2 Canvas{1080, 1920};
constexpr float MaxAspectRatio = 3.0f / 4;
constexpr float MinAspectRatio = 9.0f / 21;

// Not members of Window, because textures of static objects need them after it is destroyed.
SDL_Renderer* g_renderer = nullptr;
unsigned g_rendererGeneration = 0;

bool g_hasDisplay = true; // false once the X server has ended, for example because the player logged out

// With vertical sync, presenting a frame waits as well, so the wait before it ends earlier by this time.
constexpr double VsyncMargin = 0.003;

double Now()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Without one, rendering in software reaches 60 frames a second only in a smaller window.
bool HasGraphicsCard()
{
    using GetString = const unsigned char* (*)(unsigned);
    constexpr unsigned rendererName = 0x1F01;
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const auto* name = getString ? reinterpret_cast<const char*>(getString(rendererName)) : nullptr;
    return name && std::string_view(name).find("llvmpipe") == std::string_view::npos;
}

// The share of the canvas's size at which a window fits a screen, up to this limit.
float FindFittingShare(int display, float limit)
{
    SDL_Rect screen;
    const bool isKnown = SDL_GetDisplayUsableBounds(display, &screen) == 0;
    return isKnown ? std::min(limit, 0.9f * static_cast<float>(screen.h) / Canvas.y) : limit;
}

// In the area that panels leave free. SDL's own centring ignores them, and they would cover the lower edge.
void Centre(SDL_Window* window)
{
    SDL_Rect screen;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &screen) != 0)
        return;
    int width = 0;
    int height = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_SetWindowPosition(window, screen.x + (screen.w - width) / 2, screen.y + (screen.h - height) / 2);
}

bool HasScreen()
{
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "offscreen" && driver != "dummy";
}

// Reading a pixel blocks until the frame is rendered.
void WaitForRendering(SDL_Renderer* renderer)
{
    uint32_t pixel = 0;
    const SDL_Rect corner{0, 0, 1, 1};
    SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof(pixel));
}

} // namespace

CanvasView CanvasView::Fit(int width, int height)
{
    const Vec2 window{static_cast<float>(std::max(width, 1)), static_cast<float>(std::max(height, 1))};
    const Vec2 used{std::min(window.x, window.y * MaxAspectRatio), std::min(window.y, window.x / MinAspectRatio)};
    const float scale = std::min(used.x / Canvas.x, used.y / Canvas.y);
    return {used * (1 / scale), scale, window * 0.5f};
}

Window& Window::Get()
{
    static Window window;
    return window;
}

Window::~Window()
{
    Close();
}

void Window::Open(const WindowOptions& options)
{
    Close();
    if (options.headless)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // When the X server ends. The default handler also destroys the window, which may wait forever for an answer.
    XSetIOErrorHandler([](Display*) -> int { _exit(EXIT_FAILURE); });
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");                    // off by default if a driver is set
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // KDE would turn off the effects of all windows
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0 ||
        (!HasScreen() && !SDL_GetHint(SDL_HINT_VIDEODRIVER))) { // unless such a driver was requested
        Close();
        throw std::runtime_error("No display found.");
    }

    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // unused, but a depth buffer would cost time
    // Some desktops keep the size in which a window appears, if that doesn't fit.
    const Vec2 small = Canvas * (options.headless ? 0.5f : FindFittingShare(0, 0.5f));
    const int width = options.width > 0 ? options.width : static_cast<int>(small.x);
    const int height = options.height > 0 ? options.height : static_cast<int>(small.y);
    const unsigned flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_OPENGL;
    m_window =
        SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    if (m_window)
        m_renderer = SDL_CreateRenderer(m_window, -1, options.headless ? 0 : SDL_RENDERER_PRESENTVSYNC);
    m_vsync = !options.headless;
    if (!m_renderer) {
        const std::string reason = SDL_GetError();
        Close();
        if (!options.headless && !SDL_GetHint(SDL_HINT_VIDEO_X11_FORCE_EGL)) { // some remote desktops have no GLX
            SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
            return Open(options);
        }
        throw std::runtime_error(fmt::format("The window could not be opened ({}).", reason));
    }
    Texture::SetBlendMode(m_renderer);
    Texture::SetSynchronousLoading(options.headless);
    g_renderer = m_renderer;
    ++g_rendererGeneration;
    if (options.width <= 0 && !options.headless) {
        const float share = FindFittingShare(SDL_GetWindowDisplayIndex(m_window), HasGraphicsCard() ? 1.0f : 0.5f);
        SetSize(static_cast<int>(Canvas.x * share), static_cast<int>(Canvas.y * share));
        Centre(m_window);
    }
    BeginFrame();
}

void Window::Close()
{
    g_renderer = nullptr;
    ++g_rendererGeneration;
    if (!g_hasDisplay) // closing the rest would need it
        return;
    if (m_renderer)
        SDL_DestroyRenderer(std::exchange(m_renderer, nullptr)); // with all its textures
    if (m_window)
        SDL_DestroyWindow(std::exchange(m_window, nullptr));
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::OutliveDisplay()
{
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!m_window || !SDL_GetWindowWMInfo(m_window, &info) || info.subsystem != SDL_SYSWM_X11)
        return;
    const auto quit = [](Display*, void*) {
        g_hasDisplay = false;
        XSetErrorHandler([](Display*, XErrorEvent*) { return 0; }); // of what is still drawn
        SDL_Event event{.type = SDL_QUIT};
        SDL_PushEvent(&event);
    };
    XSetIOErrorHandler([](Display*) { return 0; });
    XSetIOErrorExitHandler(info.info.x11.display, quit, nullptr);
}

bool Window::IsVisible() const
{
    return IsOpen() && g_hasDisplay && (SDL_GetWindowFlags(m_window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)) == 0;
}

void Window::SetSize(int width, int height)
{
    SDL_SetWindowSize(m_window, width, height);
}

void Window::SetIcon(const Sprite& sprite)
{
    const int width = static_cast<int>(sprite.size.x);
    const int height = static_cast<int>(sprite.size.y);
    Painter painter;
    painter.Begin({1, 0, 0, -1, 0, sprite.size.y}, {{}, sprite.size});
    painter.DrawSprite(sprite, {{}, sprite.size});
    Bitmap bitmap = CaptureFrame(painter, Colour().WithAlpha(0), width, height);
    for (uint32_t& pixel : bitmap.pixels) { // icons don't have premultiplied alpha
        auto* bytes = reinterpret_cast<uint8_t*>(&pixel);
        for (int i = 0; i < 3 && bytes[3] > 0; ++i)
            bytes[i] = static_cast<uint8_t>(std::min(255, bytes[i] * 255 / bytes[3]));
    }
    SDL_Surface* icon =
        SDL_CreateRGBSurfaceWithFormatFrom(bitmap.pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(m_window, icon);
    SDL_FreeSurface(icon);
}

Box Window::GetSafeArea() const
{
    const Box canvas = m_view.GetBox();
    const float top = m_safeTop / m_view.scale;
    const float bottom = m_safeBottom / m_view.scale;
    return {canvas.corner + Vec2{0, bottom}, canvas.size - Vec2{0, top + bottom}};
}

void Window::SetSafeInsets(float top, float bottom)
{
    m_safeTop = top;
    m_safeBottom = bottom;
}

Vec2 Window::GetPixelsPerUnit() const
{
    int width = 1;
    int height = 1;
    SDL_GetWindowSize(m_window, &width, &height);
    return {m_view.middle.x * 2 / static_cast<float>(width), m_view.middle.y * 2 / static_cast<float>(height)};
}

Vec2 Window::ToCanvas(float x, float y) const
{
    return m_view.ToCanvas(Vec2{x, y} * GetPixelsPerUnit());
}

Vec2 Window::FromCanvas(Vec2 position) const
{
    const Vec2 pixels = GetPixelsPerUnit();
    return m_view.ToPixel(position) * Vec2{1 / pixels.x, 1 / pixels.y};
}

Painter& Window::BeginFrame(const Colour& background)
{
    int width = 0;
    int height = 0;
    SDL_GetRendererOutputSize(m_renderer, &width, &height);
    m_view = CanvasView::Fit(width, height);
    m_background = background;
    GlyphAtlas::Get().BeginFrame(m_view.scale);
    SpriteAtlas::SetScale(m_view.scale);
    const Vec2 size = m_view.middle * (2 / m_view.scale);
    m_painter.Begin(m_view.GetTransform(), {size * -0.5f, size});
    if (m_letterbox && (size - m_view.size).Length() * m_view.scale >= 1)
        m_letterbox(m_painter, {size * -0.5f, size});
    m_painter.PushClip(m_view.GetBox());
    return m_painter;
}

void Window::Render(Painter& painter, const Colour& background)
{
    const auto byte = [](float value) { return static_cast<Uint8>(std::clamp(value, 0.0f, 1.0f) * 255); };
    SDL_SetRenderDrawColor(g_renderer, byte(background.r), byte(background.g), byte(background.b), byte(background.a));
    SDL_RenderClear(g_renderer);
    painter.Submit(g_renderer);
}

void Window::EndFrame()
{
    Render(m_painter, m_background);
    SDL_RenderPresent(m_renderer);
    if (!HasScreen()) // without vertical sync, queued frames would fill the memory
        WaitForRendering(m_renderer);
    if (Clock::Get().GetFrame() % ReleaseInterval == 0) // after drawing, which marks textures as used
        Texture::ReleaseUnused();
}

Bitmap Window::CaptureFrame()
{
    return CaptureFrame(m_painter, m_background, static_cast<int>(m_view.middle.x * 2),
                        static_cast<int>(m_view.middle.y * 2));
}

// Renders into a texture, because the surface of a headless window can't be resized.
Bitmap Window::CaptureFrame(Painter& painter, const Colour& background, int width, int height)
{
    Bitmap bitmap(width, height);
    SDL_Texture* target =
        SDL_CreateTexture(g_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
    SDL_SetRenderTarget(g_renderer, target);
    Render(painter, background);
    SDL_RenderReadPixels(g_renderer, nullptr, SDL_PIXELFORMAT_RGBA32, bitmap.pixels.data(), width * 4);
    SDL_SetRenderTarget(g_renderer, nullptr);
    SDL_DestroyTexture(target);
    return bitmap;
}

double Window::WaitForFrame(double framesPerSecond)
{
    const double length = 1 / framesPerSecond;
    double now = Now();
    if (m_lastFrame == 0)
        m_lastFrame = m_nextFrame = now;
    const double due = m_nextFrame - (m_vsync ? VsyncMargin : 0);
    if (now < due)
        std::this_thread::sleep_for(std::chrono::duration<double>(due - now));
    now = Now();
    m_nextFrame = std::max(m_nextFrame + length, now); // a late frame isn't made up for
    return now - std::exchange(m_lastFrame, now);
}

SDL_Renderer* Window::GetRenderer()
{
    return g_renderer;
}

unsigned Window::GetRendererGeneration()
{
    return g_rendererGeneration;
}

} // namespace lantern
