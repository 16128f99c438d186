/*
 * Turns a name into a text that is equal for names that look alike, using ICU. The name is
 * normalized, stripped of invisible characters, mapped to the skeleton of its letters and
 * normalized again with folded case. The status of each ICU step is checked at once, and a failure
 * becomes an exception, so no partial result is compared.
 */
#include "core/NameSkeleton.h"

#include <memory>
#include <stdexcept>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/uspoof.h>

namespace lantern {

namespace {

// U_FAILURE is true for errors only; ICU's warnings pass.
void Demand(UErrorCode status)
{
    if (U_FAILURE(status))
        throw std::runtime_error(std::string("can't compare names: ") + u_errorName(status));
}

icu::UnicodeString Normalize(const icu::UnicodeString& text, bool bFoldCase)
{
    UErrorCode status = U_ZERO_ERROR;
    // ICU owns this shared instance, so it must not be deleted.
    const icu::Normalizer2* normalizer =
        bFoldCase ? icu::Normalizer2::getNFKCCasefoldInstance(status) : icu::Normalizer2::getNFKCInstance(status);
    Demand(status);
    icu::UnicodeString normal = normalizer->normalize(text, status);
    Demand(status);
    return normal;
}

icu::UnicodeString WithoutInvisible(const icu::UnicodeString& text)
{
    icu::UnicodeString visible;
    // The index moves by whole code points: a character stored as a surrogate pair is tested and
    // copied as one, not as two halves.
    for (int32_t place = 0; place < text.length(); place = text.moveIndex32(place, 1))
        if (const UChar32 letter = text.char32At(place);
            !u_hasBinaryProperty(letter, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            visible.append(letter);
    return visible;
}

// Each letter becomes the one that stands for all that look like it.
icu::UnicodeString GetSkeleton(const icu::UnicodeString& text)
{
    UErrorCode status = U_ZERO_ERROR;
    // Opened at the first call and shared by all later ones; uspoof_close releases it at the end
    // of the program.
    static const std::unique_ptr<USpoofChecker, decltype(&uspoof_close)> checker(uspoof_open(&status), uspoof_close);
    Demand(status);
    icu::UnicodeString skeleton;
    uspoof_getSkeletonUnicodeString(checker.get(), 0, text, skeleton, &status);
    Demand(status);
    return skeleton;
}

} // namespace

std::string GetNameSkeleton(std::string_view name)
{
    const icu::UnicodeString text =
        icu::UnicodeString::fromUTF8(icu::StringPiece(name.data(), static_cast<int32_t>(name.size())));
    std::string look;
    Normalize(GetSkeleton(WithoutInvisible(Normalize(text, false))), true).toUTF8String(look);
    return look;
}

} // namespace lantern
