#include "entities/entity_script.h"

#include <algorithm>
#include <charconv>

#include "base/errors.h"
#include "base/text_file.h"
#include "entities/script_tokens.h"

namespace {

// In the order of EntitySection.
constexpr std::string_view kSectionNames[] = {"CONFIG", "FAMILLE", "MODELE", "PERSO", "OBJET", "EFFET"};

struct KeywordSyntax {
    std::string_view word;
    EntityKeyword keyword;
    std::string_view columns;  // 't' any text, 'n' a number, 'k' a kind of sound; further ones are ignored
};

constexpr KeywordSyntax kKeywords[] = {
    {"Auto", EntityKeyword::kAuto, "t"},           {"Mesh", EntityKeyword::kMesh, "t"},
    {"Anim", EntityKeyword::kAnim, "t"},           {"Texture", EntityKeyword::kTexture, "t"},
    {"Program", EntityKeyword::kProgram, "t"},     {"Effet", EntityKeyword::kEffet, "t"},
    {"Interface", EntityKeyword::kInterface, "t"}, {"Echelle", EntityKeyword::kEchelle, "n"},
    {"Famille", EntityKeyword::kFamille, "n"},     {"Modele", EntityKeyword::kModele, "n"},
    {"Type", EntityKeyword::kType, "t"},           {"Taille", EntityKeyword::kTaille, "n"},
    {"Rayon", EntityKeyword::kRayon, "n"},         {"Hauteur", EntityKeyword::kHauteur, "n"},
    {"Rotation", EntityKeyword::kRotation, "nn"},  {"Ombre", EntityKeyword::kOmbre, "n"},
    {"Mode", EntityKeyword::kMode, "n"},           {"Flags", EntityKeyword::kFlags, "n"},
    {"Sprite", EntityKeyword::kSprite, "n"},       {"Alter", EntityKeyword::kAlter, "n"},
    {"Son", EntityKeyword::kSon, "kntnnnntnn"},
};

std::optional<int32_t> ToNumber(std::string_view text) {
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

bool FitsColumn(char letter, std::string_view text) {
    if (letter == 't') {
        return true;
    }
    const std::optional<int32_t> number = ToNumber(text);
    return number && (letter == 'n' || (*number >= 0 && *number <= static_cast<int32_t>(EntitySoundKind::kTransition)));
}

// [id, "name"]
std::optional<EntityScript> ParseEntryHead(std::string_view line) {
    const size_t comma = line.find(',');
    if (comma == std::string_view::npos || !line.ends_with(']')) {
        return std::nullopt;
    }
    const std::optional<int32_t> id = ToNumber(TrimmedLeft(TrimmedRight(line.substr(1, comma - 1))));
    const auto name = SplitTokens(line.substr(comma + 1, line.size() - comma - 2));
    if (!id || !name || name->size() != 1) {
        return std::nullopt;
    }
    return EntityScript(*id, name->front());
}

bool AddKeywordLine(EntityScript& entry, std::vector<std::string> tokens) {
    const auto syntax = std::ranges::find_if(
        kKeywords, [&](const KeywordSyntax& row) { return EqualIgnoringCase(row.word, tokens.front()); });
    tokens.erase(tokens.begin());
    if (syntax == std::end(kKeywords) || tokens.size() < syntax->columns.size() ||
        !std::equal(syntax->columns.begin(), syntax->columns.end(), tokens.begin(), FitsColumn)) {
        return false;
    }
    entry.AddLine(syntax->keyword, std::move(tokens));
    return true;
}

// Knows the section and the entry that the next line belongs to.
class DatabaseReader {
public:
    explicit DatabaseReader(std::array<std::vector<EntityScript>, 6>& sections) : sections(sections) {}

    bool IsInSection() const { return section != nullptr; }

    bool Take(std::string_view line) {
        if (line.starts_with('[')) {
            return BeginEntry(line);
        }
        std::optional<std::vector<std::string>> tokens = SplitTokens(line);
        if (!tokens || tokens->empty()) {
            return false;
        }
        if (EqualIgnoringCase(tokens->front(), "SECTION")) {
            return tokens->size() >= 2 && ChangeSection((*tokens)[1]);
        }
        return entry && AddKeywordLine(*entry, std::move(*tokens));
    }

private:
    bool BeginEntry(std::string_view line) {
        std::optional<EntityScript> head = ParseEntryHead(line);
        if (!section || !head) {
            return false;
        }
        entry = &section->emplace_back(std::move(*head));
        return true;
    }

    bool ChangeSection(std::string_view name) {
        entry = nullptr;
        if (section) {
            section = nullptr;
            return EqualIgnoringCase(name, "END");
        }
        for (size_t i = 0; i < sections.size(); ++i) {
            if (EqualIgnoringCase(name, kSectionNames[i])) {
                section = &sections[i];
            }
        }
        return IsInSection();
    }

    std::array<std::vector<EntityScript>, 6>& sections;
    std::vector<EntityScript>* section = nullptr;
    EntityScript* entry = nullptr;
};

}  // namespace

// ---- EntityScript ----

void EntityScript::AddLine(EntityKeyword keyword, std::vector<std::string> columns) {
    lines.push_back({keyword, std::move(columns)});
}

const std::string* EntityScript::FindColumn(EntityKeyword keyword, size_t line, size_t column) const {
    for (const Line& candidate : lines) {
        if (candidate.keyword == keyword && line-- == 0) {
            return column < candidate.columns.size() ? &candidate.columns[column] : nullptr;
        }
    }
    return nullptr;
}

std::string EntityScript::Text(EntityKeyword keyword) const {
    const std::string* text = FindColumn(keyword, 0, 0);
    return text ? *text : std::string();
}

std::optional<int32_t> EntityScript::Number(EntityKeyword keyword, size_t column) const {
    const std::string* text = FindColumn(keyword, 0, column);
    return text ? ToNumber(*text) : std::nullopt;
}

bool EntityScript::GetString(EntityKeyword keyword, CStr& out, size_t line, size_t column) const {
    const std::string* text = FindColumn(keyword, line, column);
    if (text) {
        out += text->c_str();
    }
    return text != nullptr;
}

std::vector<EntitySoundDef> EntityScript::Sounds() const {
    std::vector<EntitySoundDef> sounds;
    for (const Line& line : lines) {
        if (line.keyword != EntityKeyword::kSon) {
            continue;
        }
        const auto number = [&line](size_t column) { return ToNumber(line.columns[column]).value_or(0); };
        sounds.push_back({.kind = static_cast<EntitySoundKind>(number(0)),
                          .id = number(1),
                          .file = line.columns[2],
                          .volume = number(3),
                          .probability = number(4),
                          .interval = number(5),
                          .enabled = number(6) != 0,
                          .state = line.columns[7],
                          .onEnter = number(8) != 0,
                          .loopMode = number(9) != 0});
    }
    return sounds;
}

// ---- CEntityScript ----

bool CEntityScript::Parse() {
    sections = {};
    CTextFile file(path.c_str());
    std::string line;
    if (!file.Open() || !file.ReadLine(line) || !EqualIgnoringCase(line, "SCRIPT_ENTITE")) {
        return false;
    }
    DatabaseReader reader(sections);
    bool isSound = true;
    while (isSound && file.ReadLine(line)) {
        isSound = reader.Take(line);
    }
    if (!isSound || reader.IsInSection()) {
        RaiseWarning("%s,\n\n[ligne %u]: %s", path.c_str(), file.lineCounter, "Erreur de syntaxe.");
        return false;
    }
    return true;
}

const EntityScript* CEntityScript::GetEntry(EntitySection section, int32_t id) const {
    const std::vector<EntityScript>& entries = Entries(section);
    const auto found = std::ranges::find(entries, id, &EntityScript::id);
    return found == entries.end() ? nullptr : &*found;
}

const EntityScript* CEntityScript::FindEntry(EntitySection section, std::string_view name) const {
    const std::vector<EntityScript>& entries = Entries(section);
    const auto found = std::ranges::find_if(
        entries, [name](const EntityScript& entry) { return EqualIgnoringCase(entry.name, name); });
    return found == entries.end() ? nullptr : &*found;
}

std::string CEntityScript::Folder(EntityKeyword keyword) const {
    const EntityScript* config = GetEntry(EntitySection::kConfig, 0);
    return config ? config->Text(keyword) : std::string();
}
