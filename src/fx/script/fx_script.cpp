#include "fx/script/fx_script.h"

#include <algorithm>
#include <map>
#include <string_view>
#include <utility>
#include <variant>

#include "base/errors.h"
#include "fx/script/fx_lexer.h"

namespace {

using Kind = CFXProgramNode::Kind;
using Node = std::optional<CFXProgramNode>;  // none: it does not parse
using Declarations = std::map<std::string, std::variant<CFXTextureAnim, CFXVariation>>;
using Rates = std::map<std::string, int32_t>;  // by parameter

constexpr size_t kMostNumbers = 64;  // of one entry
// A loop runs its body twice in the frame in which a round ends, so each level may double the work of a frame.
constexpr int kDeepestNesting = 16;
constexpr int32_t kUsualRate = 30;

CFXParamEntry ReadEntry(CFXLexer& lexer) {
    CFXParamEntry entry{lexer.TakeText()};
    lexer.Next();  // the equals sign
    if (lexer.kind == FXToken::kIdentifier) {
        entry.text = lexer.TakeText();
    } else if (lexer.kind == FXToken::kNumber) {
        do {
            entry.numbers.push_back(lexer.AcceptNumber().value_or(0));
        } while (lexer.Accept(FXToken::kComma));
        entry.numbers.resize(std::min(entry.numbers.size(), kMostNumbers));
    }
    return entry;
}

// From behind its keyword.
template <class Param>
void ReadParameter(CFXLexer& lexer, Declarations& declared, const std::string& scriptName) {
    lexer.Next();
    lexer.Next();
    const int32_t line = lexer.line;
    std::string name = lexer.TakeText();
    lexer.Next();  // the brace
    std::vector<CFXParamEntry> entries;
    while (!lexer.Accept(FXToken::kCloseBrace) && lexer.kind != FXToken::kEnd) {
        entries.push_back(ReadEntry(lexer));
    }
    if (Param param(entries); param.IsValid()) {
        param.name = name;
        declared.emplace(std::move(name), std::move(param));
    } else {
        RaiseWarning("%s.ses,\n\n[ligne %d]: paramètre '%s' incomplet, ignoré.", scriptName.c_str(), line,
                     name.c_str());
    }
}

class CProgramParser {
public:
    CProgramParser(CFXLexer& lexer, FXScriptKind scriptKind, const Declarations& declared, Rates& rates)
        : lexer(lexer), scriptKind(scriptKind), declared(declared), rates(rates) {}

    std::optional<CFXProgram> Parse() {
        Node root = ParseBlock(0);
        if (!root) {
            return std::nullopt;
        }
        program.root = std::move(*root);
        return std::move(program);
    }

private:
    Node ParseBlock(int depth) {
        if (!lexer.Accept(FXToken::kOpenBrace)) {
            return std::nullopt;
        }
        CFXProgramNode block;
        while (Node statement = ParseStatement(depth + 1)) {
            if (!lexer.Accept(FXToken::kSemicolon)) {
                return std::nullopt;
            }
            block.children.push_back(std::move(*statement));
        }
        return lexer.Accept(FXToken::kCloseBrace) ? Node(std::move(block)) : std::nullopt;
    }

    Node ParseStatement(int depth) {
        if (depth > kDeepestNesting) {
            return std::nullopt;
        }
        if (lexer.kind == FXToken::kIdentifier) {
            return declared.contains(lexer.text) ? ParseCall() : ParseObjectCall();
        }
        if (lexer.Accept(FXToken::kParallel)) {
            return ParseParallel(depth);
        }
        return lexer.Accept(FXToken::kLoop) ? ParseLoop(depth) : std::nullopt;
    }

    Node ParseCall() {
        const std::string name = lexer.TakeText();
        const std::optional<int32_t> rate = ParseRate();
        if (!rate) {
            return std::nullopt;
        }
        rates[name] = *rate;
        const auto& param = declared.at(name);
        if (const auto* texture = std::get_if<CFXTextureAnim>(&param)) {
            return CFXProgramNode{.kind = Kind::kTextureCall, .target = Use(*texture, program.textures)};
        }
        return CFXProgramNode{.kind = Kind::kColourCall, .target = Use(std::get<CFXVariation>(param), program.colours)};
    }

    // Of two numbers the second counts. An object's script may have any word in place of the first.
    std::optional<int32_t> ParseRate() {
        if (!lexer.Accept(FXToken::kOpen)) {
            return std::nullopt;
        }
        std::optional<int32_t> rate = lexer.AcceptNumber();
        if (!rate && scriptKind == FXScriptKind::kObject) {
            rate = kUsualRate;
            lexer.Next();
        }
        if (rate && lexer.Accept(FXToken::kComma)) {
            rate = lexer.AcceptNumber();
        }
        return lexer.Accept(FXToken::kClose) ? rate : std::nullopt;
    }

    // All calls of one name share one parameter.
    template <class Param>
    size_t Use(const Param& param, std::vector<Param>& used) {
        const auto [place, isNew] = places.emplace(param.name, used.size());
        if (isNew) {
            used.push_back(param);
        }
        return place->second;
    }

    Node ParseObjectCall() {
        if (scriptKind != FXScriptKind::kObject ||
            !EqualIgnoringCase(std::string_view(lexer.text).substr(0, 2), "x_")) {
            return std::nullopt;
        }
        program.objects.push_back({lexer.TakeText()});
        return CFXProgramNode{.kind = Kind::kObjectCall, .target = program.objects.size() - 1};
    }

    Node ParseParallel(int depth) {
        if (!lexer.Accept(FXToken::kOpenBrace)) {
            return std::nullopt;
        }
        CFXProgramNode group{Kind::kParallel};
        while (lexer.Accept(FXToken::kFrame)) {
            const std::optional<int32_t> delay = lexer.AcceptNumber();
            Node branch = delay && lexer.Accept(FXToken::kColon) ? ParseBlock(depth) : std::nullopt;
            if (!branch) {
                return std::nullopt;
            }
            branch->delay = static_cast<uint16_t>(*delay);
            group.children.push_back(std::move(*branch));
        }
        return lexer.Accept(FXToken::kCloseBrace) ? Node(std::move(group)) : std::nullopt;
    }

    Node ParseLoop(int depth) {
        if (!lexer.Accept(FXToken::kOpen)) {
            return std::nullopt;
        }
        CFXProgramNode loop{.kind = Kind::kLoop, .repetitions = lexer.AcceptNumber()};
        Node body = lexer.Accept(FXToken::kClose) ? ParseStatement(depth + 1) : std::nullopt;
        if (!body) {
            return std::nullopt;
        }
        loop.children.push_back(std::move(*body));
        return loop;
    }

    CFXLexer& lexer;
    FXScriptKind scriptKind;
    const Declarations& declared;
    Rates& rates;
    CFXProgram program;
    std::map<std::string, size_t> places;  // of the parameters that are used
};

// ": parts a, b, c"
std::optional<std::vector<std::string>> ReadPartNames(CFXLexer& lexer) {
    if (!lexer.Accept(FXToken::kColon)) {
        return std::nullopt;
    }
    lexer.Next();
    std::vector<std::string> names;
    do {
        names.push_back(lexer.TakeText());
    } while (lexer.Accept(FXToken::kComma));
    return names;
}

void SetRates(CFXProgram& program, const Rates& rates) {
    const auto setRate = [&](CFXParam& param) { param.rate = rates.at(param.name); };
    std::ranges::for_each(program.textures, setRate);
    std::ranges::for_each(program.colours, setRate);
}

}  // namespace

std::vector<FXMain> ReadFXScript(CFXLexer& lexer, FXScriptKind kind, const std::string& scriptName) {
    Declarations declared;
    Rates rates;
    std::vector<FXMain> mains;
    while (lexer.kind != FXToken::kEnd) {
        if (lexer.Accept(FXToken::kMapping)) {
            ReadParameter<CFXTextureAnim>(lexer, declared, scriptName);
        } else if (lexer.Accept(FXToken::kTransparency)) {
            ReadParameter<CFXVariation>(lexer, declared, scriptName);
        } else if (lexer.Accept(FXToken::kMain)) {
            mains.push_back({ReadPartNames(lexer), CProgramParser(lexer, kind, declared, rates).Parse()});
        } else {
            lexer.Next();
        }
    }
    for (FXMain& main : mains) {
        if (main.program) {
            SetRates(*main.program, rates);
        }
    }
    return mains;
}
