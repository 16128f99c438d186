// The window; headless ones draw the same pictures without a display.
//
// The game is laid out on a canvas of 1080 x 1920 units with its origin in the middle and y upwards. A window of
// another shape gets more canvas: taller ones in height, wider ones in width. Beyond 3:4 and 9:21 one sees what the
// game draws beside it.
#pragma once

#include "engine/draw/Bitmap.h"
#include "engine/draw/Painter.h"
#include "engine/scene/Geometry.h"

#include <functional>
#include <string>

struct SDL_Renderer;
struct SDL_Window;

namespace lantern {

// How the canvas lies in a window.
struct CanvasView
{
    Vec2 size{1080, 1920}; // of the canvas, in its own units
    float scale = 1;       // pixels for a unit
    Vec2 middle;           // of the canvas, in pixels from the upper left corner

    static CanvasView Fit(int width, int height);

    Vec2 ToCanvas(Vec2 pixel) const { return {(pixel.x - middle.x) / scale, (middle.y - pixel.y) / scale}; }
    Vec2 ToPixel(Vec2 place) const { return {middle.x + place.x * scale, middle.y - place.y * scale}; }
    Transform2D GetTransform() const { return {scale, 0, 0, -scale, middle.x, middle.y}; }
    Box GetBox() const { return {size * -0.5f, size}; }

    bool operator==(const CanvasView&) const = default;
};

struct WindowOptions
{
    std::string title = "Lanternroad";
    int width = 0; // 0: as large as the screen and the graphics card allow
    int height = 0;
    bool headless = false; // drawn, but shown nowhere
};

class Window
{
public:
    static Window& Get();

    // Throws std::runtime_error with a sentence for the player, for example when there is no display.
    void Open(const WindowOptions& options);
    void Close();
    bool IsOpen() const { return m_renderer != nullptr; }
    bool IsVisible() const; // neither minimised nor hidden

    void SetSize(int width, int height);
    void SetIcon(const Sprite& sprite); // its texture is loaded, or loads synchronously
    // Draws what is seen of a window beside its canvas, in the canvas's units.
    using LetterboxPainter = std::function<void(Painter& painter, const Box& window)>;
    void SetLetterbox(LetterboxPainter draw) { m_letterbox = std::move(draw); }

    const CanvasView& GetView() const { return m_view; }
    // The part of the canvas that no notch or rounded corner covers.
    Box GetSafeArea() const;
    void SetSafeInsets(float top, float bottom); // in pixels, to try out what a phone would do

    // From the window's own coordinates, as pointer events have them.
    Vec2 ToCanvas(float x, float y) const;

    Painter& BeginFrame(const Colour& ground = {0, 0, 0, 1});
    void EndFrame();       // draws and shows it
    Bitmap CaptureFrame(); // of the frame begun last, as far as it is painted

    // Waits until the next frame is due, and gives the seconds since the last one.
    double WaitForFrame(double framesPerSecond);

    // For textures: none without a window; the number changes when a window is opened anew.
    static SDL_Renderer* GetRenderer();
    static unsigned GetRendererGeneration();

private:
    Window() = default;
    ~Window();

    static void Paint(Painter& painter, const Colour& ground);
    static Bitmap CaptureFrame(Painter& painter, const Colour& ground, int width, int height);

    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    CanvasView m_view;
    Painter m_painter;
    Colour m_ground;
    LetterboxPainter m_letterbox;
    float m_safeTop = 0;
    float m_safeBottom = 0;
    bool m_vsync = false; // with the screen
    double m_lastFrame = 0;
    double m_nextFrame = 0;
};

} // namespace lantern
