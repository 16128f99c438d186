// A texture of the renderer. One that comes from a file is loaded in the background when it is first drawn, and
// released when it hasn't been drawn for a while.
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
    Texture(int width, int height) : m_width(width), m_height(height) {} // call Reset, then Update
    explicit Texture(const Bitmap& bitmap);
    Texture(std::filesystem::path file, double keepSeconds); // released if it hasn't been drawn for this long
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    void Reset(); // creates it without content; call it again after the window was reopened
    void Close(); // frees its memory
    void Update(int x, int y, const Bitmap& bitmap);

    // For drawing: loads the file if necessary, and marks the texture as used. Null while the file is being loaded, and
    // without a window.
    SDL_Texture* Use();

    // Texture coordinates of a white texel, if there is one: small plain boxes use it, and so need no batch of their
    // own.
    void SetWhiteTexel(Vec2 uv) { m_white = uv; }
    std::optional<Vec2> GetWhiteTexel() const { return m_handle ? m_white : std::nullopt; }

    // Drawing waits until a file is loaded, so that screenshots are complete.
    static void SetSynchronousLoading(bool synchronous);
    static void ReleaseUnused();

    // Plain colours are blended like textures, with premultiplied alpha.
    static void SetBlendMode(SDL_Renderer* renderer);

private:
    struct Loading;

    bool IsOpen() const;
    void Open(int width, int height);
    void Fill(const Bitmap& bitmap);
    void LoadFile();

    std::filesystem::path m_file;
    double m_keepSeconds = 0;
    double m_lastUse = 0;
    std::shared_ptr<Loading> m_loading;
    int m_width = 0;
    int m_height = 0;
    SDL_Texture* m_handle = nullptr;
    unsigned m_rendererGeneration = 0; // of the handle
    bool m_loadFailed = false;
    std::optional<Vec2> m_white;
};

} // namespace lantern
