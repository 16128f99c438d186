// For programs that draw: the graphics driver leaves memory behind that is not ours, and is gone when that is noticed.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:<unknown module>\n";
}
