#include "script/reader/keywords.h"

#include <iterator>

#include "platform/ascii.h"

namespace {

struct Spelling {
    std::string_view text;
    ScriptKeyword keyword;
};

using enum ScriptKeyword;

constexpr Spelling kSpellings[] = {
    {"IF", kIf},
    {"NOT", kNot},
    {"ENDIF", kEndIf},
    {"SECTION", kSection},
    {"SET", kSet},
    {"ADD", kAdd},
    {"SUB", kSub},
    {"MUL", kMul},
    {"DIV", kDiv},
    {"DIALOG", kDialog},
    {"PRIMTRIG", kPrimTrig},
    {"SECTRIG", kSecTrig},
    {"STAND", kStand},
    {"RETOUR", kRetour},
    {"FIN", kFin},
    {"SUJET", kSujet},
    {"GIVE", kGive},
    {"GIVEM", kGiveM},
    {"USE", kUse},
    {"USEM", kUseM},
    {"ACTION", kAction},
    {"SAVE", kSave},
    {"RET_ACT_N", kRetActN},
    {"RET_ACT_P", kRetActP},
    {"ACTOBJ", kActObj},
    {"RET_AOB_N", kRetAobN},
    {"RET_AOB_P", kRetAobP},
    {"RET_TC_N", kRetTcN},
    {"RET_TC_P", kRetTcP},
    {"TALK", kTalk},
    {"ITEM", kItem},
    {"EXPLORE", kExplore},
    {"PICK", kPick},
    {"COMMENT", kComment},
    {"SOUND", kSound},
    {"TRIGGER", kTrigger},
    {"DIST", kDist},
    {"ORIENT", kOrient},
    {"ENTITE", kEntite},
    {"ID", kId},
    {"ATTACK", kAttack},
    {"FIGHT", kFight},
    {"TEST", kTest},
    {"BASEDOC", kBaseDoc},
    {"BASEJEU", kBaseJeu},
    {"BREAK", kBreak},
    {"STATUS", kStatus},
    {"CAMERA", kCamera},
    {"AREA", kArea},
    {"PERSIST", kPersist},
    {"RANDOM", kRandom},
    {"DELAY", kDelay},
    {"HEIGHT", kHeight},
    {"ANIM", kAnim},
    {"ONEVENT", kOnEvent},
    {"ONDIALOG", kOnDialog},
    {"LWEAPON", kLWeapon},
    {"RWEAPON", kRWeapon},
    {"LIST", kList},
    {"BOX", kBox},
    {"TARGET", kTarget},
    {"ONFIGHT", kOnFight},
    {"CTR", kCtr},
    {"PROG", kProg},
    {"SYNCSTATE", kSyncState},
    {"SYNCFX", kSyncFx},
    {"SYNCTIME", kSyncTime},
    {"SYNCPULSE", kSyncPulse},
    {"SYNCFIGHT", kSyncFight},
    {"SYNCGOTO", kSyncGoto},
    {"SYNCORIENT", kSyncOrient},
    {"SYNCCOMM", kSyncComm},
    {"RUN", kRun},
    {"ENDC", kEndC},
    {"OVER", kOver},
    {"ACCESS", kAccess},
    {"OPPONENT", kOpponent},
    {"PICK_CAD", kPickCad},
    {"PAUSE", kPause},
    {"DEAD", kDead},
    {"AATARGET", kAaTarget},
    {"FX", kFx},
    {"FXFRAME", kFxFrame},
    {"FXSYNC", kFxSync},
    {"SYNC", kSync},
};

constexpr bool IsInKeywordOrder() {
    for (size_t row = 0; row < std::size(kSpellings); ++row) {
        if (kSpellings[row].keyword != static_cast<ScriptKeyword>(row)) {
            return false;
        }
    }
    return std::size(kSpellings) == static_cast<size_t>(kNoKeyword);
}
static_assert(IsInKeywordOrder());

}  // namespace

ScriptKeyword FindScriptKeyword(std::string_view word) {
    for (const Spelling& spelling : kSpellings) {
        if (plat::EqualNoCase(spelling.text, word)) {
            return spelling.keyword;
        }
    }
    return kNoKeyword;
}

const char* KeywordText(ScriptKeyword keyword) {
    return keyword == kNoKeyword ? "" : kSpellings[static_cast<size_t>(keyword)].text.data();
}
