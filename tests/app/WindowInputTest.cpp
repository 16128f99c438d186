// Events of the window that belong together, as input methods send them.
#include "engine/app/WindowInput.h"

#include "engine/scene/Scene.h"
#include "engine/ui/InputField.h"

#include <cstring>
#include <gtest/gtest.h>

namespace lantern {
namespace {

SDL_Event MakeText(unsigned type, const char* text)
{
    SDL_Event event{.type = type};
    // SDL_Event is a union, so the text has to go into the member that belongs to the type: edit
    // for text still being composed, text for finished input.
    std::strcpy(type == SDL_TEXTEDITING ? event.edit.text : event.text.text, text);
    return event;
}

SDL_Event MakeKey(SDL_Keycode key)
{
    SDL_Event event{.type = SDL_KEYDOWN};
    event.key.keysym.sym = key;
    return event;
}

TEST(WindowInputTest, KeyFollowsTheTextThatItConfirms)
{
    auto& field = Scene::Get().GetRoot().AddChild("InputField").AddComponent<InputField>();
    std::string sent;
    field.SetOnEnter([&] { sent = field.GetText(); });
    KeyInput::Get().SetFocus(field);
    WindowInput input;
    // The space arrives while "안" is still being composed, and the finished syllable comes last.
    // The field must nevertheless hold the syllable before the space, so the order of arrival
    // can't simply be applied.
    for (const SDL_Event& event : {MakeText(SDL_TEXTEDITING, "안"), MakeKey(SDLK_SPACE), MakeText(SDL_TEXTINPUT, " "),
                                   MakeText(SDL_TEXTEDITING, ""), MakeText(SDL_TEXTINPUT, "안")})
        input.HandleEvent(event);
    input.EndFrame();
    EXPECT_EQ(field.GetText(), "안 ");
    // Return arrives before the syllable that it confirms, yet the handler has to see the complete
    // text.
    for (const SDL_Event& event :
         {MakeText(SDL_TEXTEDITING, "녕"), MakeKey(SDLK_RETURN), MakeText(SDL_TEXTINPUT, "녕")})
        input.HandleEvent(event);
    input.EndFrame();
    EXPECT_EQ(sent, "안 녕");
    // The field lives in the shared scene and its handler refers to local variables, so it is
    // removed before they go.
    Scene::Get().Clear();
}

} // namespace
} // namespace lantern
