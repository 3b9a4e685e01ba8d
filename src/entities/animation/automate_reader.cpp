// Reads ".aut" files. Lines and comments are those of every script, but the case of a word counts.
#include <algorithm>
#include <span>

#include "base/errors.h"
#include "base/node_list.h"
#include "base/text_file.h"
#include "entities/animation/anim_family.h"
#include "entities/animation/automate.h"
#include "entities/auto_events.h"
#include "entities/script_tokens.h"

namespace {

using Tokens = std::vector<std::string>;

constexpr std::string_view kSkippedLines[] = {"perso", "Perso", "PERSO", "paths", "Paths", "PATHS"};

constexpr std::pair<std::string_view, bool AutoState::*> kStateFlags[] = {
    {"break", &AutoState::breaks},    {"direct", &AutoState::direct},       {"nocolli", &AutoState::noCollision},
    {"standby", &AutoState::standby}, {"volatile", &AutoState::isVolatile},
};

// Words that are no flag are passed over.
void SetFlag(AutoState& state, std::string_view word) {
    for (const auto& [name, flag] : kStateFlags) {
        if (word == name) {
            state.*flag = true;
        }
    }
    // Any one character may stand between the word and its digit.
    constexpr std::string_view kRotation = "rotation";
    if (word.starts_with(kRotation) && word.size() > kRotation.size() + 1) {
        const char digit = word[kRotation.size() + 1];
        state.turn = digit == '1' ? TurnKind::kFirst : digit == '2' ? TurnKind::kSecond : state.turn;
    }
}

class AutomateReader {
public:
    AutomateReader(const AutomateSource& source, CAnimFamily& family, NodeKind kind)
        : source(source), family(family), kind(kind), path(source.folder + source.name + ".aut") {}

    std::unique_ptr<CAutomate> Read() {
        if (!file.Open(path.c_str())) {
            RaiseWarning("%s:\nFile not found...", path.c_str());
            return nullptr;
        }
        if (!ReadStates()) {
            return nullptr;
        }
        if (!states.contains(kPauseState)) {
            RaiseWarning("Script %s:\npas d'état \"pause\"...", path.c_str());
            return nullptr;
        }
        return std::make_unique<CAutomate>(std::move(states));
    }

private:
    bool ReadStates() {
        for (Tokens line = NextLine(); !line.empty(); line = NextLine()) {
            if (line.front() == "end") {
                return true;
            }
            if (std::ranges::count(kSkippedLines, line.front()) == 0 && !ReadState(line)) {
                return false;
            }
        }
        return SyntaxError();
    }

    bool ReadState(const Tokens& line) {
        if (line.size() < 2) {
            return SyntaxError();
        }
        AutoState state;
        state.name = line[0];
        state.animation = family.LoadStateAnim(line[1], kind);
        if (!state.animation) {
            RaiseWarning(
                "Automate \"%s\":\nproblème sur chargement anim \"%s\" ( état \"%s\" )\n"
                "fichier DB inexistant ou invalide...",
                source.name.c_str(), line[1].c_str(), line[0].c_str());
            return false;
        }
        for (const std::string& word : std::span(line).subspan(2)) {
            SetFlag(state, word);
        }
        // A state that is there already only gains the transitions.
        return ReadTransitions(states.try_emplace(line[0], std::move(state)).first->second);
    }

    bool ReadTransitions(AutoState& state) {
        if (NextLine() != Tokens{"{"}) {
            return SyntaxError();
        }
        for (Tokens line = NextLine(); line != Tokens{"}"}; line = NextLine()) {
            if (line.size() < 2) {
                return SyntaxError();
            }
            if (const std::optional<int32_t> event = EventCode(line[0])) {
                state.transitions.push_back({*event, line[1]});
            }
        }
        return true;
    }

    std::optional<int32_t> EventCode(const std::string& name) const {
        if (name == "default") {
            return AutoEvent::none;
        }
        if (const CNode* event =
                source.eventNames ? source.eventNames->FindByName(name.c_str(), nullptr, true) : nullptr) {
            return event->id;
        }
        RaiseWarning("Script %s:\névénement %s pas enregistré...", path.c_str(), name.c_str());
        return std::nullopt;
    }

    // No tokens for a bad line, and at the end, which counts as one more line.
    Tokens NextLine() {
        std::string text;
        const bool isRead = file.ReadLine(text);
        lineNumber = isRead ? file.lineCounter : file.lineCounter + 1;
        return SplitTokens(text).value_or(Tokens());
    }

    bool SyntaxError() const {
        RaiseWarning("Script %s:\nErreur de syntaxe ligne #%u...", path.c_str(), lineNumber);
        return false;
    }

    const AutomateSource& source;
    CAnimFamily& family;
    NodeKind kind;
    std::string path;
    CTextFile file;
    uint32_t lineNumber = 0;
    CAutomate::States states;
};

}  // namespace

std::unique_ptr<CAutomate> CAutomate::Load(const AutomateSource& source, CAnimFamily& family, NodeKind kind) {
    return AutomateReader(source, family, kind).Read();
}
