// Plays the game from a script, with one command in each line:
//
//     tap UIPopupPost/btnAll       the end of a path is enough, or a position: tap 0,-600
//     expect text Claim all
//     expect GOLD >= 100           a value of the game, or the text of an object
//     shot post.png
//
// `help` lists the commands. Taps and keys are processed like a player's. Commands wait a few seconds for the object or
// state that they need. The first error ends the game with a message; typed commands are answered one by one while the
// game waits.
#pragma once

#include "engine/async/Task.h"
#include "engine/draw/Bitmap.h"
#include "engine/scene/Geometry.h"
#include "engine/script/ScriptSource.h"

#include <filesystem>
#include <string>

namespace lantern {

class Script
{
public:
    Script(const std::string& file, int firstLine, std::filesystem::path pictures);
    ~Script();

    // Plays from now on, whenever the application processes its input.
    void Start();
    // Call this after the game has ended: the remaining lines are an error.
    void End();

    // File, line and reason of the error; empty if there was none.
    const std::string& GetFailure() const { return m_failure; }
    // The next line after the command `restart`, which the new process of the game goes on with; 0 without one.
    int GetRestartLine() const { return m_restartLine; }

    TaskScope GetTaskScope() const { return m_scope; } // outlives sessions

private:
    struct BuiltInCommand;
    static const BuiltInCommand Commands[];

    Task<> Run();
    Task<> ExecuteLine(std::string line);
    Task<> Frame(); // waits for the next frame's input
    Task<> RunSeconds(double seconds);
    Task<Vec2> AwaitTapPosition(std::string target);
    Task<> Press(std::string target, double seconds);

    Task<> Wait(std::string time);
    Task<> Skip(std::string time);
    Task<> PauseGame(std::string time);
    Task<> Tap(std::string target);
    Task<> Hold(std::string arguments);
    Task<> Drag(std::string arguments);
    Task<> Type(std::string text);
    Task<> Back(std::string);
    Task<> Close(std::string);
    Task<> Restart(std::string delay);
    Task<> Resize(std::string size);
    Task<> Expect(std::string expectation);
    Task<> Await(std::string expectation);
    Task<> WaitUntil(std::string expectation, double timeout);
    Task<> Shot(std::string file);
    Task<> Film(std::string arguments);
    Task<> Tree(std::string path);
    Task<> Help(std::string);
    Task<> Quit(std::string);

    void Save(const Bitmap& bitmap, const std::string& file);
    void Fail(const std::string& line, const std::string& message);

    ScriptSource m_source;
    std::string m_name;
    std::filesystem::path m_pictures;
    TaskScope m_scope = TaskScope::Create();
    std::optional<Pending<bool>> m_input;
    std::string m_output; // of the current command
    bool m_finished = false;
    std::string m_failure;
    int m_restartLine = 0;
    double m_restartDelay = 0; // seconds until the game starts again
};

} // namespace lantern
