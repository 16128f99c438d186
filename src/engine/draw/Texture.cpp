/*
 * Owns an SDL texture and creates it again when needed. Drawing goes through Use, which notes the
 * time and, if a file texture has no valid handle, calls LoadFile; that fills it at once or
 * through a job of the Scheduler. ReleaseUnused closes file textures by the noted time, and the
 * next Use loads them again. A handle is valid only for the renderer generation in which it was
 * created.
 */
#include "engine/draw/Texture.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"

#include <algorithm>
#include <SDL.h>
#include <utility>
#include <vector>

namespace lantern {

// Shared with the worker thread that loads the file.
struct Texture::Loading
{
    Texture* texture; // null once it is destroyed
};

namespace {

// Never destroyed, because textures of static objects are removed from it at exit.
std::vector<Texture*>& FileTextures()
{
    static auto& textures = *new std::vector<Texture*>;
    return textures;
}

bool g_synchronous = false;

constexpr uint32_t PlaceholderPixel = 0x60484048; // drawn if a file can't be read

// Premultiplied alpha avoids dark fringes, and allows additive blending in the same batch.
SDL_BlendMode PremultipliedBlend()
{
    return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                      SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

} // namespace

void Texture::Reset()
{
    Open(m_width, m_height);
}

Texture::Texture(const Bitmap& bitmap)
{
    Fill(bitmap);
}

Texture::Texture(std::filesystem::path file, double keepSeconds) : m_file(std::move(file)), m_keepSeconds(keepSeconds)
{
    FileTextures().push_back(this);
}

Texture::~Texture()
{
    // A job may still be loading the file. It shares this object, and finds null in it instead of
    // a destroyed texture.
    if (m_loading)
        m_loading->texture = nullptr;
    Close();
    if (!m_file.empty())
        std::erase(FileTextures(), this);
}

bool Texture::IsOpen() const
{
    return m_handle && m_rendererGeneration == Window::GetRendererGeneration();
}

void Texture::Open(int width, int height)
{
    Close();
    // The size is kept even without a renderer, so that Reset can create the texture later.
    m_width = width;
    m_height = height;
    SDL_Renderer* renderer = Window::GetRenderer();
    if (!renderer)
        return;
    m_handle = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
    m_rendererGeneration = Window::GetRendererGeneration();
    SDL_SetTextureBlendMode(m_handle, PremultipliedBlend());
    SDL_SetTextureScaleMode(m_handle, SDL_ScaleModeLinear);
}

void Texture::Fill(const Bitmap& bitmap)
{
    Open(bitmap.width, bitmap.height);
    Update(0, 0, bitmap);
}

void Texture::Update(int x, int y, const Bitmap& bitmap)
{
    if (!IsOpen() || bitmap.pixels.empty())
        return;
    const SDL_Rect area{x, y, bitmap.width, bitmap.height};
    // Rows are packed without gaps at 4 bytes per pixel: a width of 64 gives a pitch of 256.
    SDL_UpdateTexture(m_handle, &area, bitmap.pixels.data(), bitmap.width * 4);
}

void Texture::Close()
{
    // A handle from an earlier renderer is only forgotten, since SDL frees textures together with
    // their renderer.
    if (IsOpen())
        SDL_DestroyTexture(m_handle);
    m_handle = nullptr;
}

SDL_Texture* Texture::Use()
{
    // Noted even while the file is being loaded, so that the texture isn't released as soon as it
    // arrives.
    m_lastUse = Clock::Get().GetRealTime();
    if (!IsOpen() && !m_file.empty())
        LoadFile();
    return IsOpen() ? m_handle : nullptr;
}

void Texture::LoadFile()
{
    const auto finish = [](Texture& texture, const std::optional<Bitmap>& bitmap) {
        texture.m_loading = nullptr;
        // A failure is remembered: when the texture is needed again after it was closed, the
        // placeholder is created without another attempt to read the file.
        texture.m_loadFailed = !bitmap;
        texture.Fill(bitmap.value_or(Bitmap(1, 1, PlaceholderPixel)));
    };
    if (m_loadFailed || g_synchronous) {
        finish(*this, m_loadFailed ? std::nullopt : LoadBitmap(m_file));
        return;
    }
    if (m_loading)
        return;
    m_loading = std::make_shared<Loading>(Loading{this});
    auto job = std::make_shared<Scheduler::Job>();
    // Takes a copy of the path and the shared Loading, because the texture may be destroyed before
    // the job ends. Only the posted function touches the texture.
    job->run = [finish, loading = m_loading, file = m_file] {
        auto bitmap = std::make_shared<std::optional<Bitmap>>(LoadBitmap(file));
        Scheduler::Get().Post([finish, loading, bitmap] {
            if (loading->texture)
                finish(*loading->texture, *bitmap);
        });
    };
    Scheduler::Get().RunJob(std::move(job));
}

void Texture::SetBlendMode(SDL_Renderer* renderer)
{
    SDL_SetRenderDrawBlendMode(renderer, PremultipliedBlend());
}

void Texture::SetSynchronousLoading(bool synchronous)
{
    g_synchronous = synchronous;
}

void Texture::ReleaseUnused()
{
    const double now = Clock::Get().GetRealTime();
    for (Texture* texture : FileTextures())
        if (now - texture->m_lastUse > texture->m_keepSeconds)
            texture->Close();
}

} // namespace lantern
