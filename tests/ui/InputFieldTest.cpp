// Text input: limits in UTF-16 units, grapheme clusters, input methods, and callbacks.
#include "engine/ui/InputField.h"

#include "engine/scene/Scene.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/Text.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

TEST(TextEditTest, CountsUtf16Units)
{
    // Characters outside the Basic Multilingual Plane take two units, so the lantern counts 2,
    // while Hangul and Han characters count 1 here: 1 + 2 + 1 = 4 for the last text.
    const std::pair<const char*, size_t> cases[] = {{"", 0},  {"Mirae", 5}, {"미래", 2},
                                                    {"é", 1}, {"🏮", 2},    {"a🏮未", 4}};
    for (const auto& [text, units] : cases)
        EXPECT_EQ(CountUtf16(text), units) << text;
}

TEST(TextEditTest, SkipsForbiddenCharactersAndThoseBeyondTheLimit)
{
    TextEdit edit;
    edit.SetLimit(4);
    // The first two characters use 1 + 2 units, the line break is skipped, and the next syllable
    // fills the limit of 4. The last one no longer fits.
    edit.Insert("가🏮\n나다");
    EXPECT_EQ(edit.GetText(), "가🏮나");
    edit.MoveHome();
    // A full text refuses new characters even at its start, instead of pushing out the last one.
    edit.Insert("x");
    EXPECT_EQ(edit.GetText(), "가🏮나");
    edit.SetText("");
    edit.SetDigitsOnly(true);
    // Digits of other scripts are converted to ASCII: the full-width 8 and the Thai 0 stay, while
    // sign, space and letters are dropped.
    edit.Insert("-5 ８๐kg");
    EXPECT_EQ(edit.GetText(), "580");
    edit.Insert("\xff\xfe"); // invalid UTF-8
    EXPECT_EQ(edit.GetText(), "580");
}

TEST(TextEditTest, DeletesWholeGraphemes)
{
    TextEdit edit;
    // The first cluster is a Thai consonant with two marks, the second is three emoji joined by
    // zero-width joiners. One key press has to remove each as a whole.
    edit.SetText("ที่👨‍👩‍👧b");
    edit.MoveLeft();
    edit.Backspace();
    EXPECT_EQ(edit.GetText(), "ที่b");
    edit.MoveLeft();
    edit.Delete();
    EXPECT_EQ(edit.GetText(), "b");
    // The second move, the deletion at the end and the last backspace have nothing to act on and
    // must do no harm.
    edit.MoveRight();
    edit.MoveRight();
    edit.Delete();
    edit.Backspace();
    edit.Backspace();
    EXPECT_EQ(edit.GetText(), "");
}

TEST(InputFieldTest, EditsUntilFocusIsLost)
{
    SceneObject& object = Scene::Get().GetRoot().AddChild("InputField");
    object.SetSizeDelta({100, 100});
    // The text and placeholder children are added before the field, inside the build bracket, so
    // they exist when it starts.
    object.BeginBuild();
    auto& shown = object.AddChild("Text").AddComponent<Text>();
    SceneObject& placeholder = object.AddChild("Placeholder");
    auto& field = object.AddComponent<InputField>();
    object.EndBuild();
    std::string log;
    field.SetOnChange([&](const std::string& text) {
        log += text + ",";
        field.SetText(text == "bad" ? "***" : text); // doesn't call the handler again
    });
    field.SetOnEndEdit([&](const std::string& text) { log += "end " + text; });
    KeyInput& keys = KeyInput::Get();
    // Without focus, typed text is dropped: the log below starts with "bad".
    keys.Type("no field has the focus");
    EXPECT_TRUE(placeholder.IsActive());

    PointerInput::Get().Press({});
    PointerInput::Get().Release({});
    EXPECT_EQ(keys.GetFocusedField(), &field);
    // Text that an input method is still composing is shown, but isn't part of the field's text
    // and doesn't call the handler.
    keys.Compose("ba");
    EXPECT_EQ(shown.GetText(), "ba");
    EXPECT_EQ(field.GetText(), "");
    keys.Type("bad");
    EXPECT_EQ(shown.GetText(), "***");
    EXPECT_FALSE(placeholder.IsActive());
    keys.Press(EditKey::Backspace);
    // The first back press ends the edit and is used up by that. With no field focused, the second
    // one reaches the game.
    keys.PressBack();
    EXPECT_EQ(log, "bad,**,end **");
    EXPECT_FALSE(keys.WasBackPressed());
    keys.PressBack();
    EXPECT_TRUE(keys.WasBackPressed());
    keys.EndFrame();

    keys.SetFocus(field);
    PointerInput::Get().Press({500, 500}); // elsewhere
    PointerInput::Get().Release({500, 500});
    EXPECT_EQ(log, "bad,**,end **end **");
    keys.SetFocus(field);
    keys.Compose("*");
    // The composed star is added to ** before the focus goes, so the change is logged first and
    // the end after it.
    PointerInput::Get().Press({500, 500}); // confirms it
    PointerInput::Get().Release({500, 500});
    EXPECT_EQ(log, "bad,**,end **end *****,end ***");
    keys.SetFocus(field);
    // Deactivating the object takes the focus away without calling the end handler, so the log
    // stays the same.
    object.SetActive(false);
    EXPECT_EQ(keys.GetFocusedField(), nullptr);
    EXPECT_EQ(log, "bad,**,end **end *****,end ***");
    // The handlers refer to local variables and the scene is shared, so the field must not outlive
    // the test.
    Scene::Get().Clear();
}

} // namespace
} // namespace lantern
