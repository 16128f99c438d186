// The window. A headless one draws the same without a display.
//
// The game is laid out on a canvas of 1080 x 1920 units, with its origin in the middle and y upwards. In windows of
// another aspect ratio, the canvas is higher or wider, up to 9:21 and 3:4; beyond that, the rest is a letterbox.
#pragma once

#include "engine/draw/Bitmap.h"
#include "engine/draw/Painter.h"
#include "engine/scene/Geometry.h"

#include <functional>
#include <string>

struct SDL_Renderer;
struct SDL_Window;

namespace lantern {

// Position and scale of the canvas in a window.
struct CanvasView
{
    Vec2 size{1080, 1920}; // of the canvas
    float scale = 1;       // pixels per canvas unit
    Vec2 middle;           // of the canvas, in pixels from the upper left corner

    static CanvasView Fit(int width, int height);

    Vec2 ToCanvas(Vec2 pixel) const { return {(pixel.x - middle.x) / scale, (middle.y - pixel.y) / scale}; }
    Vec2 ToPixel(Vec2 position) const { return {middle.x + position.x * scale, middle.y - position.y * scale}; }
    Transform2D GetTransform() const { return {scale, 0, 0, -scale, middle.x, middle.y}; }
    Box GetBox() const { return {size * -0.5f, size}; }

    bool operator==(const CanvasView&) const = default;
};

struct WindowOptions
{
    std::string title = "Lanternroad";
    int width = 0; // 0: as large as the screen and the graphics card allow
    int height = 0;
    bool headless = false;
};

class Window
{
public:
    static Window& Get();

    // Throws std::runtime_error with a message for the player, for example if there is no display.
    void Open(const WindowOptions& options);
    void Close();
    bool IsOpen() const { return m_renderer != nullptr; }
    bool IsVisible() const; // neither minimised nor hidden
    // Before this call, the process ends together with the X server, because many functions of Xlib then never return.
    // After it, the application gets SDL_QUIT instead, and can save.
    void OutliveDisplay();

    void SetSize(int width, int height);
    // The sprite's texture has to be loaded already, unless textures load synchronously.
    void SetIcon(const Sprite& sprite);
    // Draws the window's area beside the canvas, in canvas units.
    using LetterboxPainter = std::function<void(Painter& painter, const Box& window)>;
    void SetLetterbox(LetterboxPainter draw) { m_letterbox = std::move(draw); }

    const CanvasView& GetView() const { return m_view; }
    // The part of the canvas that no notch or rounded corner covers.
    Box GetSafeArea() const;
    void SetSafeInsets(float top, float bottom); // in pixels, to simulate a phone

    // From and to the coordinates of pointer events. A scaled window has several pixels for each of their units.
    Vec2 ToCanvas(float x, float y) const;
    Vec2 FromCanvas(Vec2 position) const;

    Painter& BeginFrame(const Colour& background = {0, 0, 0, 1});
    void EndFrame();       // draws and shows it
    Bitmap CaptureFrame(); // screenshot of what was painted since BeginFrame

    // Waits until the next frame is due. Returns the seconds since the last one, except those in which the machine was
    // suspended.
    double WaitForFrame(double framesPerSecond);

    static SDL_Renderer* GetRenderer(); // null without a window
    // Changes when the window is opened or closed, which destroys all textures.
    static unsigned GetRendererGeneration();

private:
    Window() = default;
    ~Window();

    Vec2 GetPixelsPerUnit() const;
    static void Render(Painter& painter, const Colour& background);
    static Bitmap CaptureFrame(Painter& painter, const Colour& background, int width, int height);

    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    CanvasView m_view;
    Painter m_painter;
    Colour m_background;
    LetterboxPainter m_letterbox;
    float m_safeTop = 0;
    float m_safeBottom = 0;
    bool m_vsync = false;
    double m_lastFrame = 0; // times
    double m_nextFrame = 0;
};

} // namespace lantern
