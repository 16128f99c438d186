/*
 * Brings a name to a comparable form in four steps: compatibility normalization, removal of
 * invisible characters, replacement by look-alike representatives, and case folding. ICU reports
 * failures through a status, which ThrowOnError turns into std::runtime_error. A caller therefore
 * gets either a finished skeleton or an exception.
 */
#include "core/ConfusableSkeleton.h"

#include <memory>
#include <stdexcept>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/uspoof.h>

namespace lantern {

namespace {

void ThrowOnError(UErrorCode status)
{
    if (U_FAILURE(status))
        throw std::runtime_error(std::string("can't compare names: ") + u_errorName(status));
}

icu::UnicodeString Normalize(const icu::UnicodeString& text, bool bFoldCase)
{
    UErrorCode status = U_ZERO_ERROR;
    const icu::Normalizer2* normalizer =
        bFoldCase ? icu::Normalizer2::getNFKCCasefoldInstance(status) : icu::Normalizer2::getNFKCInstance(status);
    ThrowOnError(status);
    icu::UnicodeString normal = normalizer->normalize(text, status);
    ThrowOnError(status);
    return normal;
}

icu::UnicodeString RemoveInvisible(const icu::UnicodeString& text)
{
    icu::UnicodeString visible;
    // moveIndex32 steps over whole code points, so a surrogate pair is tested and copied as one
    // character.
    for (int32_t index = 0; index < text.length(); index = text.moveIndex32(index, 1))
        if (const UChar32 character = text.char32At(index);
            !u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            visible.append(character);
    return visible;
}

// Replaces each character by the representative of all that look like it.
icu::UnicodeString GetSkeleton(const icu::UnicodeString& text)
{
    UErrorCode status = U_ZERO_ERROR;
    static const std::unique_ptr<USpoofChecker, decltype(&uspoof_close)> checker(uspoof_open(&status), uspoof_close);
    ThrowOnError(status);
    icu::UnicodeString skeleton;
    uspoof_getSkeletonUnicodeString(checker.get(), 0, text, skeleton, &status);
    ThrowOnError(status);
    return skeleton;
}

} // namespace

std::string GetConfusableSkeleton(std::string_view name)
{
    const icu::UnicodeString text =
        icu::UnicodeString::fromUTF8(icu::StringPiece(name.data(), static_cast<int32_t>(name.size())));
    std::string skeleton;
    Normalize(GetSkeleton(RemoveInvisible(Normalize(text, false))), true).toUTF8String(skeleton);
    return skeleton;
}

} // namespace lantern
