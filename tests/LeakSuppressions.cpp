// For programs that draw: ignores leaks of the graphics driver, which is unloaded before the leak check.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:<unknown module>\n";
}
