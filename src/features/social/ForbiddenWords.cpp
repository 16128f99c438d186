/*
 * Supplies the words that the profanity filter looks for in one language. Each list is a single
 * comma-separated literal; GetForbiddenWords picks one through FindList and cuts it at the commas.
 * The views it returns point into these literals, which live as long as the program, so a caller
 * may keep them. The order within a literal carries over to the result.
 */
#include "features/social/ForbiddenWords.h"

#include <ranges>

namespace lantern {

namespace {

// Longer words come before the shorter ones that they contain, which would mask only parts of them.

constexpr std::string_view English =
    "motherfucker,cocksucker,motherfuck,douchebag,dickhead,bullshit,shithead,fuckface,buttfuck,arsehole,"
    "asshole,jackass,dumbass,fucking,fuckers,fucker,bitches,bastard,blowjob,handjob,jerkoff,cumshot,whores,"
    "whore,bitch,wanker,faggot,nigger,nigga,retard,penis,pussy,dildo,fuck,shit,cunt,slut,kunt,kike,piss,stfu,"
    "gtfo,porn,jizz,milf,tits,nazi,wtf,fku,fck,fkn,fv,fq";

// Entries may hold a space or Latin letters, since only a comma separates words. A space after a
// comma would become part of the next word. The quoted lines are joined into one string, so each
// line but the last has to end with a comma, or two words would fuse into one.
constexpr std::string_view Korean =
    "씨발개새끼,좆같은새끼,미친개새끼,씨발새끼,시발새끼,병신새끼,미친새끼,호로새끼,호로자식,후레자식,"
    "육시랄놈,쌍놈새끼,fuck,개 새끼,씨발년,씨발놈,시발년,시발놈,씨팔년,씨팔놈,씹새끼,씹쌔끼,개새끼,개쌔끼,"
    "개색끼,개쉐끼,개세끼,개섀끼,개자식,개지랄,개씨발,개시발,좆같은,좆만한,좆까라,좆대가,좆나게,병신년,"
    "병신놈,병신새,미친년,미친놈,미친새,또라이,똘아이,창녀촌,화냥년,자지털,보지털,보짓물,씹보지,개보지,"
    "개자지,딸딸이,딸치기,빠구리,빡대가,육시랄,염병할,옘병할,썅년아,쌍년아,쪽바리,쪽발이,짱깨놈,깜둥이,"
    "검둥이,호로년,호로놈,느금마,느개비,니애미,니에미,니기미,애미창,엠창년,뒈져라,sex,씨 발,씨발,시발,씨팔,"
    "씌팔,씨벌,시벌,씨빨,시빨,씨바,씨파,씨불,씨뎅,쓰발,쓰벌,쓰팔,씌발,씨볼,씨뻘,싀발,씹새,씹할,씹창,씹년,"
    "씹놈,씹물,씹탱,씹덕,씹질,씹쌔,좆나,좆도,좆만,좆밥,좆물,좆같,좆까,좆빠,좆또,좆됐,좆망,좃나,좃도,좃만,"
    "좃밥,좃같,좃까,졷나,졷같,존나,존니,쫀나,병신,븅신,빙신,병쉰,븅쉰,뵹신,볍신,뷩신,지랄,지럴,즤랄,쥐랄,"
    "찌랄,염병,옘병,썅년,썅놈,썅것,쌍년,쌍놈,썅늠,개련,개놈,개쉑,개쌔,개섹,개씹,개좆,개좃,걔새,새끼,쌔끼,"
    "쉐끼,섀끼,색끼,쉑히,미췬,미틴,똘추,찐따,창녀,창놈,창년,화냥,갈보,매춘,섹스,쎅스,섹쓰,쎅쓰,섹파,떡침,"
    "부랄,젖탱,쒸발,음핵,강간,윤간,몰카,빠굴,빡촌,보빨,후빨,애액,질싸,떼씹,근친,좇같,야동,야설,후장,느금,"
    "쉬팔,엠창,앰창,엄창,틀딱,맘충,일베,메갈,쪽바,짱깨,짱께,짱개,쪽빨,왜놈,깜둥,닥쳐,뒈져,뒈질,뒈짐,쳐먹,"
    "ㅅㅂ,ㅆㅂ,ㅂㅅ,ㅈㄹ,ㅈㄴ,ㅁㅊ,ㄲㅈ,ㅅㄲ,ㅈㄲ,쉬발,씌벌,ㅗ";

constexpr std::string_view Japanese =
    "ファックユー,キチガイめ,クソやろう,死ねクソ野郎,くそ野郎,クソ野郎,ちんちん,ちんぽこ,チンポコ,チンチン,"
    "まんこ野,おまんこ,オマンコ,セックス,レイプ魔,売女野郎,くたばれ,ブタ野郎,バカ野郎,馬鹿野郎,バカやろ,"
    "キチガイ,きちがい,ファック,くそばば,クソガキ,クソアマ,メス豚め,パイズリ,援助交際,ちんこ,チンコ,ちんぽ,"
    "チンポ,まんこ,マンコ,レイプ,きんも,死ねや,死ねよ,殺すぞ,変態め,ブサイ,輪姦魔,売春婦,巨乳女,肉便器,死ね,"
    "氏ね,ｸｿ,クソ,糞が,ボケ,アホ,雌豚,肉奴,強姦,輪姦,売春,娼婦,巨乳,近親,自慰,射精,陰茎,陰部,淫乱,痴女,"
    "変態,H本";

constexpr std::string_view Chinese =
    "操你妈逼,傻逼玩意,狗娘养的,操你妈,草你妈,干你娘,他妈的,王八蛋,狗杂种,婊子养,死全家,妓女窝,2B货,傻逼,"
    "煞笔,傻屄,操逼,操蛋,草泥,妈逼,贱货,贱人,婊子,妓女,嫖娼,鸡巴,鸡吧,屌丝,狗屎,杂种,畜生,智障,脑残,滚蛋,"
    "去死,肉棒,淫荡,轮奸,強姦,輪姦,陰部,淫乱,射精";

std::string_view FindList(LanguageType language)
{
    switch (language) {
    case LanguageType::ENG:
        return English;
    case LanguageType::KOR:
        return Korean;
    case LanguageType::JAP:
        return Japanese;
    case LanguageType::CHI:
        return Chinese;
    // A language without a list gets an empty view, which becomes an empty vector.
    default:
        return {};
    }
}

} // namespace

std::vector<std::string_view> GetForbiddenWords(LanguageType language)
{
    std::vector<std::string_view> words;
    // The text "wtf,fku" gives two views, "wtf" and "fku". No characters are copied.
    if (const std::string_view list = FindList(language); !list.empty())
        for (const auto word : std::views::split(list, ','))
            words.emplace_back(word.begin(), word.end());
    return words;
}

} // namespace lantern
