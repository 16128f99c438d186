// Pixels that the window can draw. A texture may come from a file: then a worker reads it when it is drawn for the
// first time, it appears as soon as it is there, and its memory is given back when it has not been drawn for a while.
#pragma once

#include "engine/draw/Bitmap.h"
#include "engine/scene/Geometry.h"

#include <filesystem>
#include <memory>
#include <optional>

struct SDL_Renderer;
struct SDL_Texture;

namespace lantern {

class Texture
{
public:
    Texture(int width, int height) : m_width(width), m_height(height) {} // to be Reset, then filled piece by piece
    explicit Texture(const Bitmap& bitmap);
    Texture(std::filesystem::path file, double keepSeconds);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    void Reset(); // empty, also in a window that was opened anew
    void Close(); // nothing of it is kept until it is reset; a file is read again when it is needed
    void Update(int x, int y, const Bitmap& piece);

    // What SDL draws with; none while the file is being read, and when there is no window.
    SDL_Texture* Use();

    // Texture coordinates of a white pixel, if there is one: small plain boxes use it and so need no batch of their
    // own.
    void SetWhiteTexel(Vec2 place) { m_white = place; }
    std::optional<Vec2> GetWhite() const { return m_handle ? m_white : std::nullopt; }

    // Whether files are loaded synchronously when first drawn, so that screenshots are complete.
    static void SetSynchronousLoading(bool patient);
    static void ReleaseUnused();

    // Lets the renderer mix plain colours as it does textures.
    static void PrepareRenderer(SDL_Renderer* renderer);

private:
    struct Loading;

    bool IsOpen() const;
    void Open(int width, int height);
    void Fill(const Bitmap& bitmap);
    void Load();

    std::filesystem::path m_file;
    double m_keepSeconds = 0;
    double m_lastUse = 0;
    std::shared_ptr<Loading> m_loading;
    int m_width = 0;
    int m_height = 0;
    SDL_Texture* m_handle = nullptr;
    unsigned m_window = 0; // the opening of the window that the handle belongs to
    bool m_broken = false;
    std::optional<Vec2> m_white;
};

} // namespace lantern
