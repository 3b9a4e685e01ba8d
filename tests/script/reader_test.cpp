#include "script/reader/script_reader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <stdexcept>

#include "base/errors.h"
#include "platform/testing.h"
#include "script/script_errors.h"
#include "script/warnings.h"
#include "support/damage.h"

namespace {

using namespace script_error;
using Kind = CScriptValue::Kind;

CScriptValue Number(int32_t number) {
    return {Kind::kNumber, number};
}
CScriptValue Named(Kind kind, const char* text) {
    return {kind, 0, text};
}

enum class Outcome { kRead, kRefused, kFatal };

class ScriptReader : public testing::Test {
protected:
    Outcome LoadFile(const std::string& content) {
        sandbox.Write("test.snr", content);
        CScriptReader reader;
        try {
            const bool read = reader.Load("SCRIPT_CHAPTER", "test.snr");
            records = std::move(reader.records);
            return read ? Outcome::kRead : Outcome::kRefused;
        } catch (const std::domain_error& error) {
            EXPECT_STREQ(error.what(), "Script narratif: erreur fatale");
            return Outcome::kFatal;
        }
    }

    // The text begins on line 2.
    Outcome Load(const std::string& text) { return LoadFile("SCRIPT_CHAPTER\n" + text); }

    const CScriptStatement& Statement(const std::string& lines) {
        EXPECT_EQ(Load("SECTION LOOP\n" + lines + "\nSECTION END"), Outcome::kRead) << g_ErrorText.text;
        return records.loop.at(0);
    }

    plat::test::Sandbox sandbox;
    ScriptRecords records;
};

TEST_F(ScriptReader, RefusesAFileOfAnotherKindWithoutAWord) {
    using namespace std::string_literals;
    for (const std::string& content : {""s, "// SCRIPT_CHAPTER\n\n"s, "script_chapter\n"s, "SCRIPT_QHEAD\n"s,
                                       "\xFF\xFES\0C\0R\0I\0P\0T\0_\0C\0H\0A\0P\0T\0E\0R\0"s}) {
        EXPECT_EQ(LoadFile(content), Outcome::kRefused) << content;
        EXPECT_TRUE(TakeWarnings().empty());
    }
    EXPECT_FALSE(CScriptReader().Load("SCRIPT_CHAPTER", "missing.snr"));
    EXPECT_EQ(LoadFile("\r\n  SCRIPT_CHAPTER one\r\nIF free text\r\n$stray"), Outcome::kRead);
}

TEST_F(ScriptReader, DeclarationsAddUpOverSections) {
    ASSERT_EQ(Load("SECTION DECLARE\n_Hero\t12 words\n$a\n$b 4294967295\nSECTION ENDE\n"
                   "section declare\n_ALL *\n$c -5\nSECTION END"),
              Outcome::kRead);
    std::string all;
    for (const auto& list : {records.constants, records.variables}) {
        for (const CScriptDecl& declaration : list) {
            all += FormatText("%s=%d ", declaration.name.c_str(), declaration.value);
        }
    }
    EXPECT_EQ(all, "Hero=12 ALL=2147483647 a=0 b=-1 c=0 ");
}

TEST_F(ScriptReader, ReadsTheOperandsOfEachStatement) {
    const struct {
        const char* lines;
        ScriptKeyword keyword;
        CScriptValue first = {}, second = {};
    } cases[] = {
        {"#OBJ.SHOW (2) // why", ScriptKeyword::kNoKeyword, Named(Kind::kCall, "OBJ.SHOW (2)")},
        {"#@OBJ.SHOW(2)", ScriptKeyword::kNoKeyword, Named(Kind::kCall, "OBJ.SHOW(2)")},
        {"###OBJ.SHOW(2)", ScriptKeyword::kNoKeyword, Named(Kind::kCall, "#OBJ.SHOW(2)")},
        {"#\"#OBJ.SHOW(2)\" // why", ScriptKeyword::kNoKeyword, Named(Kind::kCall, "OBJ.SHOW(2)")},
        {"set$a_1 ,_B", ScriptKeyword::kSet, Named(Kind::kVariable, "a_1"), Named(Kind::kConstant, "B")},
        {"MUL $a, @TIM.VALUE(1)", ScriptKeyword::kMul, Named(Kind::kVariable, "a"), Named(Kind::kCall, "TIM.VALUE(1)")},
        {"FIGHT 3,4", ScriptKeyword::kFight, Number(3), Number(4)},
        {"RUN _C and so on", ScriptKeyword::kRun, Named(Kind::kConstant, "C")},
        {"OVER7", ScriptKeyword::kOver, Number(7)},
        {"OVER *", ScriptKeyword::kOver, Number(2147483647)},
        {"ENDC now", ScriptKeyword::kEndC},
        {"ONDIALOG 1x GIVE $o\n}", ScriptKeyword::kOnDialog, Number(1), Named(Kind::kVariable, "o")},
    };
    for (const auto& c : cases) {
        const CScriptStatement& statement = Statement(c.lines);
        EXPECT_TRUE(statement.keyword == c.keyword && statement.first == c.first && statement.second == c.second)
            << c.lines;
        EXPECT_EQ(statement.line, 3u);
    }
}

TEST_F(ScriptReader, SwitchWordsMatchByTheirBeginning) {
    EXPECT_FALSE(Statement("ONEVENT 1\n}").permanent);
    EXPECT_TRUE(Statement("ONEVENT 1 permanent\n}").permanent);
    EXPECT_TRUE(Statement("ONDIALOG 1 USE 2 PERM\n}").permanent);
    EXPECT_EQ(Statement("ONDIALOG 1 STAND FIN 2\n}").option, OptionWord::kStand);
    EXPECT_EQ(Statement("ONDIALOG 1 RETACTOBP 2\n}").option, OptionWord::kRetActObP);
}

TEST_F(ScriptReader, ReadsAChainOfConditionsAndNestedBodies) {
    const CScriptStatement& outer =
        Statement("IF NOT$a>=1 && @DEC.AREA() != _B x | $c<$d\n{\nONFIGHT 2\nENDC\n} inner\nOVER 1\n}");
    EXPECT_TRUE(outer.negated);
    ASSERT_EQ(outer.conditions.size(), 3u);
    const ScriptCondition* c = outer.conditions.data();
    EXPECT_TRUE(c[0].comparison == Comparison::kGreaterOrEqual && c[0].right == Number(1) && c[0].andNext);
    EXPECT_TRUE(c[1].left == Named(Kind::kCall, "DEC.AREA()") && c[1].right == Named(Kind::kConstant, "B"));
    EXPECT_TRUE(c[1].comparison == Comparison::kNotEqual && !c[1].andNext);
    EXPECT_TRUE(c[2].comparison == Comparison::kLess && c[2].right == Named(Kind::kVariable, "d"));
    ASSERT_EQ(outer.body.size(), 2u);
    EXPECT_EQ(outer.body[0].body.size(), 1u);
    EXPECT_EQ(outer.body[1].line, 8u);
}

constexpr char kItems[] = R"(SCRIPT_CHAPTER
SECTION EVENTS
USEM 9
{
ID 1
ID 4
free text
AREA _A
PRIMTRIG
{
TRIGGER 6
}
USE
{
ID 1
ITEM (22, _O)($v,#x , 3)
SYNC "in"""
FX 3 ACCESS
COMMENT 5 PRE
}
}
DIALOG
{
ID 2
AREA 1
ENTITE 2
FIN
{
ID 1
TALK (1)
}
}
SECTION END
SECTION COMBATS
FIGHT
{
ID 3
AREA 1
CAMERA *
TARGET 2
OPPONENT
{
ENTITE 1
ANIM "a" "b"
BOX 3
}
}
SECTION END
SECTION CTR
CTR
{
ID 4
PROG
{
SYNCSTATE 1 "s" WIDE
IF $a = @X(1) | $b < 2
SET $a, 1
}
}
PROG
}
}
SECTION END
SECTION DECLARE
_A 1
SECTION END
)";

TEST_F(ScriptReader, ReadsItemsWithTheirInnerBlocks) {
    ASSERT_EQ(LoadFile(kItems), Outcome::kRead) << g_ErrorText.text;
    ASSERT_EQ(records.events.size(), 1u);
    const CEventItem& group = records.events[0];
    EXPECT_EQ(group.id, Number(4));
    EXPECT_EQ(group.primTrig.trigger, Number(6));
    EXPECT_EQ(group.primTrig.dist.kind, Kind::kAbsent);

    const CEventItem& use = group.subItems.at(0);
    const std::vector<CScriptTuple> items = {{Number(22), Named(Kind::kConstant, "O")},
                                             {Named(Kind::kVariable, "v"), {Kind::kEmpty}, Number(3)}};
    EXPECT_EQ(use.items, items);
    EXPECT_EQ(use.syncIn, Named(Kind::kText, "in"));
    EXPECT_EQ(use.syncOut.kind, Kind::kEmpty);
    EXPECT_TRUE(use.fxOnAccessory && use.commentFirst);

    EXPECT_EQ(records.dialogs.at(0).options.at(0).kind, ScriptKeyword::kFin);
    EXPECT_EQ(records.combats.at(0).opponents.at(0).animState, Named(Kind::kText, "b"));
    const std::vector<ScriptStatements>& programs = records.controllers.at(0).programs;
    ASSERT_EQ(programs.size(), 2u);
    EXPECT_EQ(programs[0].size(), 2u);
    EXPECT_TRUE(programs[0][0].wide);
    EXPECT_TRUE(programs[1].empty());
}

// In each case the last line is the wrong one.
TEST_F(ScriptReader, AWrongScriptIsToldItsFileLineAndFault) {
    const auto missing = [](const char* keyword) { return FormatText(kMissingParameter, keyword); };
    const std::string loop = "SECTION LOOP\n", events = "SECTION EVENTS\n", combat = "SECTION COMBATS\nFIGHT\n{\n";
    const std::string pick = events + "PICK\n{\n", dialog = events + "DIALOG\n{\n", ctr = "SECTION CTR\nCTR\n{\n";
    const struct {
        std::string text;
        std::string message;
        Outcome outcome = Outcome::kFatal;
    } cases[] = {
        {"\n// note\nSECTION END", kSectionParity},
        {"SECTION", kSyntax},
        {"SECTION1 INIT", kSyntax},
        {"SECTION DIALOG", kMisplacedSection},
        {"SECTION MACRO", kMisplacedSection},
        {std::string(1024, 'x'), kSyntax},
        {"SECTION DECLARE\n_A", kSyntax},
        {"SECTION DECLARE\n_A -1", kSyntax},
        {"SECTION DECLARE\n$a _B", kSyntax},
        {"SECTION DECLARE\n%a 1", kSyntax},
        {"SECTION DECLARE\nSECTION INIT", kSyntax},
        {"SECTION DECLARE\n$a", kUnexpectedEnd},
        {loop + "SECTION EXIT", kSectionParity},
        {loop + "IF $a = 1\nSECTION END", kSectionParity},
        {loop + "{", kSyntax},
        {loop + "ENDIF", kMisplacedKeyword},
        {loop + "SYNCGOTO 1", kSyntax},
        {loop + "SET _a, 1", kIllegalOperand},
        {loop + "SET a, 1", kSyntax},
        {loop + "SET $a 1", kSyntax},
        {loop + "ADD $a, *", kSyntax},
        {loop + "ADD $a, \"x\"", kSyntax},
        {loop + "RUN $a", kIllegalOperand},
        {loop + "FIGHT *, 1", kSyntax},
        {loop + "IF", kSyntax},
        {loop + "IF _A = 1", kSyntax},
        {loop + "IF $a", kSyntax},
        {loop + "IF $a & $b", kIllegalOperator},
        {loop + "IF $a = -1", kSyntax},
        {loop + "IF $a = 1 &$b=2", kSyntax},
        {loop + "IF @X(1&2) = 1", kSyntax},
        {loop + "ONEVENT", kSyntax},
        {loop + "ONDIALOG 1 2", kSyntax},
        {events + "TALK (1)", kMisplacedKeyword},
        {events + "SECTION CTR", kSectionParity},
        {events + "PICK\nID 1", kMisplacedKeyword},
        {events + "PICK\n}", kBlockParity},
        {pick + "{", kBlockParity},
        {pick + "AREA 1\n}", missing("ID")},
        {pick + "ID 1\n}", missing("AREA")},
        {pick + "ANIM 1,2", kSyntax},
        {pick + "HEIGHT \"H1", kSyntax},
        {pick + "ITEM ()", kSyntax},
        {pick + "ITEM (1,,2)", kSyntax},
        {pick + "ITEM (1,2) x", kSyntax},
        {pick + "ID 1", kUnexpectedEnd},
        {events + "GIVEM\n{\nUSE", kMisplacedKeyword},
        {dialog + "ID 1\nAREA 1\n}", missing("ENTITE")},
        {dialog + "SECTRIG\n{\nID 1", kMisplacedKeyword},
        {dialog + "STAND\n{\nID 1\n}", missing("TALK"), Outcome::kRefused},
        {events + "FIGHT\n{\nID 1\nAREA 1\n}", missing("LIST"), Outcome::kRefused},
        {combat + "free text", kSyntax},
        {combat + "ID 1\nAREA 1\nTARGET 1\n}", missing("CAMERA")},
        {combat + "OPPONENT\n{\nfree text\nENTITE 1\n}", missing("ANIM")},
        {ctr + "}", missing("ID"), Outcome::kRefused},
        {ctr + "PROG\nIF $a = 1\nSYNCCOMM", kSyntax},
        {ctr + "PROG\nSYNCFX 1", kSyntax},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(Load(c.text), c.outcome);
        EXPECT_EQ(TakeWarnings(),
                  WarningAt("test.snr", 2 + static_cast<int>(std::ranges::count(c.text, '\n')), c.message));
    }
}

TEST_F(ScriptReader, BodiesWithoutEndDoNotUseUpTheStack) {
    std::string text = "SECTION LOOP\n";
    for (int depth = 0; depth < 200000; ++depth) {
        text += "IF $a = 1\n";
    }
    EXPECT_EQ(Load(text), Outcome::kFatal);
}

TEST_F(ScriptReader, ADamagedScriptIsReadOrReported) {
    ForEachDamage(std::string(kItems), [&](const std::string& bytes) {
        const bool refused = LoadFile(bytes) != Outcome::kRead;
        EXPECT_EQ(TakeWarnings().size(), refused && bytes.starts_with("SCRIPT_CHAPTER") ? 1u : 0u);
    });
}

}  // namespace
