#include "script/compiler/compiler.h"

#include "base/str.h"
#include "script/compiler/declarations.h"
#include "script/externs/script_extern.h"
#include "script/reader/line_cursor.h"
#include "script/runtime/handlers.h"
#include "script/runtime/statements.h"
#include "script/runtime/syncs.h"
#include "script/script_errors.h"

namespace {

using enum ScriptKeyword;
using Kind = CScriptValue::Kind;
using Node = std::unique_ptr<CScriptNode>;

// Where each argument of "(1, 2)" begins. Nothing when the ")" is missing or an argument is empty; a comma may follow
// the last one.
std::optional<std::vector<CLineCursor>> SplitArguments(std::string_view list) {
    const size_t closing = list.find(')');
    if (closing == list.npos) {
        return std::nullopt;
    }
    std::vector<CLineCursor> arguments;
    for (size_t before = 0; before < closing; before = list.find(',', before + 1)) {
        const CLineCursor argument(list.substr(before + 1));
        if (argument.Peek() == ',') {
            return std::nullopt;
        }
        if (argument.Peek() != ')') {
            arguments.push_back(argument);
        }
    }
    return arguments;
}

class CCompiler {
public:
    CCompiler(const CDeclarations& names, Scope scope, const char* path) : names(names), scope(scope), path(path) {}

    ScriptNodes CompileList(const ScriptStatements& statements);
    CScriptController CompileController(const CCtrItem& item);

private:
    Node CompileStatement(const CScriptStatement& statement);
    Node CompileInstr(const CScriptStatement& statement) const;
    Node CompileSync(const CScriptStatement& statement) const;
    std::unique_ptr<CScriptBlock> CompileIf(const CScriptStatement& statement) const;
    std::unique_ptr<CScriptBlock> CompileHandler(const CScriptStatement& statement) const;

    CScriptOperand Operand(const CScriptValue& value) const;
    int32_t FixedNumber(const CScriptValue& value) const;
    uint32_t VariableNumber(const CScriptValue& value) const;

    CScriptCall BindExtern(std::string_view call, ExternKind kind) const;
    CScriptOperand Argument(CLineCursor text) const;

    template <typename T>
    T Found(std::optional<T> found, const char* message) const {
        Require(found.has_value(), message);
        return std::move(*found);
    }
    void Require(bool holds, const char* message) const;

    const CDeclarations& names;
    Scope scope;
    const char* path;
    uint32_t line = 0;  // of the statement at hand
};

ScriptNodes CCompiler::CompileList(const ScriptStatements& statements) {
    ScriptNodes nodes;
    nodes.reserve(statements.size());
    for (const CScriptStatement& statement : statements) {
        line = statement.line;
        nodes.push_back(CompileStatement(statement));
        if (CScriptBlock* block = nodes.back()->AsBlock()) {
            block->body = CompileList(statement.body);
        }
    }
    return nodes;
}

CScriptController CCompiler::CompileController(const CCtrItem& item) {
    CScriptController controller{names.Number(item.id), {}};
    for (const ScriptStatements& program : item.programs) {
        controller.programs.push_back(CompileList(program));
    }
    return controller;
}

// Without its body.
Node CCompiler::CompileStatement(const CScriptStatement& statement) {
    switch (statement.keyword) {
        case kNoKeyword:
            return std::make_unique<CScriptCommand>(BindExtern(statement.first.text, ExternKind::kCommand));
        case kIf:
            return CompileIf(statement);
        case kOnEvent:
        case kOnDialog:
        case kOnFight:
            return CompileHandler(statement);
        default:
            return IsSyncKeyword(statement.keyword) ? CompileSync(statement) : CompileInstr(statement);
    }
}

Node CCompiler::CompileInstr(const CScriptStatement& statement) const {
    const ScriptKeyword operation = statement.keyword;
    if (operation == kEndC) {
        return std::make_unique<CScriptInstr>(operation);
    }
    if (operation == kRun || operation == kOver) {
        return std::make_unique<CScriptInstr>(operation, FixedNumber(statement.first));
    }
    if (operation == kFight) {
        const int32_t fightList = FixedNumber(statement.first);
        return std::make_unique<CScriptInstr>(operation, fightList,
                                              CScriptOperand::Number(FixedNumber(statement.second)));
    }
    const auto variable = static_cast<int32_t>(VariableNumber(statement.first));
    return std::make_unique<CScriptInstr>(operation, variable, Operand(statement.second));
}

Node CCompiler::CompileSync(const CScriptStatement& statement) const {
    const int32_t first = names.Number(statement.first);
    switch (statement.keyword) {
        case kSyncState:
            return std::make_unique<CSyncState>(first, CDeclarations::Text(statement.second), statement.wide);
        case kSyncFx:
            return std::make_unique<CSyncFx>(first, static_cast<uint32_t>(names.Number(statement.second)));
        case kSyncTime:
            return std::make_unique<CSyncTime>(static_cast<uint32_t>(first));
        case kSyncPulse:
            return std::make_unique<CSyncPulse>(first);
        case kSyncFight:
            return std::make_unique<CSyncFight>(first);
        case kSyncGoto:
            return std::make_unique<CSyncGoto>(first);
        case kSyncOrient:
            return std::make_unique<CSyncOrient>(first);
        default:
            return std::make_unique<CSyncComm>();
    }
}

std::unique_ptr<CScriptBlock> CCompiler::CompileIf(const CScriptStatement& statement) const {
    std::vector<CScriptCond::Link> chain;
    for (const ScriptCondition& condition : statement.conditions) {
        chain.push_back({Operand(condition.left), condition.comparison, Operand(condition.right), condition.andNext});
    }
    return std::make_unique<CScriptCond>(std::move(chain), statement.negated);
}

std::unique_ptr<CScriptBlock> CCompiler::CompileHandler(const CScriptStatement& statement) const {
    CScriptOperand id = Operand(statement.first);
    if (statement.keyword == kOnEvent) {
        return std::make_unique<CScriptOnEvent>(std::move(id), statement.permanent);
    }
    if (statement.keyword == kOnFight) {
        return std::make_unique<CScriptOnFight>(std::move(id), statement.permanent);
    }
    return std::make_unique<CScriptOnDial>(std::move(id), statement.option, Operand(statement.second),
                                           statement.permanent);
}

CScriptOperand CCompiler::Operand(const CScriptValue& value) const {
    if (value.kind == Kind::kVariable) {
        return CScriptOperand::Variable(VariableNumber(value));
    }
    if (value.kind == Kind::kCall) {
        return CScriptOperand::Call(BindExtern(value.text, ExternKind::kValue));
    }
    Require(value.kind == Kind::kNumber || value.kind == Kind::kConstant, script_error::kSyntax);
    return CScriptOperand::Number(FixedNumber(value));
}

int32_t CCompiler::FixedNumber(const CScriptValue& value) const {
    if (value.kind == Kind::kNumber) {
        return value.number;
    }
    Require(value.kind == Kind::kConstant, script_error::kIllegalType);
    return Found(names.FindConst(value.text), script_error::kUndeclaredConstant);
}

uint32_t CCompiler::VariableNumber(const CScriptValue& value) const {
    return Found(names.FindVar(value.text), script_error::kUndeclaredVariable);
}

// `call` is "OBJ.SHOW(12)".
CScriptCall CCompiler::BindExtern(std::string_view call, ExternKind kind) const {
    const ExternDomain* domain = FindDomain(call);
    Require(domain, script_error::kUnknownDomain);
    const size_t nameStart = domain->code.size() + 1;  // behind the point
    const size_t opening = call.find('(', nameStart);
    Require(opening != call.npos, script_error::kSyntax);

    const CScriptExtern* external = domain->Find(TrimmedRight(call.substr(nameStart, opening - nameStart)), kind);
    Require(external, script_error::kUnknownExtern);
    const std::vector<CLineCursor> written = Found(SplitArguments(call.substr(opening)), script_error::kArgumentCount);
    Require(written.size() == external->argumentCount, script_error::kArgumentCount);

    CScriptCall bound{*external, scope, {}};
    bound.arguments.reserve(written.size());
    for (const CLineCursor& text : written) {
        bound.arguments.push_back(Argument(text));
    }
    return bound;
}

// Here an undeclared name is a syntax error.
CScriptOperand CCompiler::Argument(CLineCursor text) const {
    CScriptValue value = Found(text.Peek() == '"' ? text.TakeText() : text.TakeListItem(), script_error::kSyntax);
    switch (value.kind) {
        case Kind::kVariable:
            return CScriptOperand::Variable(Found(names.FindVar(value.text), script_error::kSyntax));
        case Kind::kConstant:
            return CScriptOperand::Number(Found(names.FindConst(value.text), script_error::kSyntax));
        case Kind::kText:
            return CScriptOperand::Text(std::move(value.text));
        default:
            return CScriptOperand::Number(value.number);
    }
}

void CCompiler::Require(bool holds, const char* message) const {
    if (!holds) {
        ReportScriptError(path, line, message);
        FailScript();
    }
}

}  // namespace

ScriptCode CompileScript(const ScriptRecords& records, const CDeclarations& names, Scope scope, const char* path) {
    CCompiler compiler(names, scope, path);
    ScriptCode code;
    code.init = compiler.CompileList(records.init);
    if (scope == Scope::kChapter) {
        code.loop = compiler.CompileList(records.loop);
    }
    code.exit = compiler.CompileList(records.exit);
    if (scope == Scope::kChapter) {
        for (const CCtrItem& item : records.controllers) {
            code.controllers.push_back(compiler.CompileController(item));
        }
    }
    return code;
}
