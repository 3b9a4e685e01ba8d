// What a wrong narrative script is told. Each message comes with the script's path and line.
#pragma once

#include <cstdint>

namespace script_error {

inline constexpr char kSyntax[] = "erreur de syntaxe.";
inline constexpr char kSectionParity[] = "erreur de parité section.";
inline constexpr char kBlockParity[] = "erreur de parité bloc.";
inline constexpr char kMisplacedSection[] = "section utilisée hors de son contexte.";
inline constexpr char kMisplacedKeyword[] = "token utilisé hors de son contexte.";
inline constexpr char kUnexpectedEnd[] = "fin de fichier inattendue.";
inline constexpr char kMissingParameter[] = "paramètre obligatoire \"%s\" manquant.";
inline constexpr char kIllegalOperand[] = "type opérande illégal.";
inline constexpr char kIllegalOperator[] = "opérateur illégal.";

inline constexpr char kIllegalType[] = "type illégal.";
inline constexpr char kUndeclaredConstant[] = "constante non déclarée.";
inline constexpr char kUndeclaredVariable[] = "variable non déclarée.";
inline constexpr char kUnknownDomain[] = "domaine inconnu.";
inline constexpr char kUnknownExtern[] = "variable/commande externe inconnue.";
inline constexpr char kArgumentCount[] = "nombre d'arguments invalide.";

}  // namespace script_error

// Shows the warning and returns.
void ReportScriptError(const char* path, uint32_t line, const char* message);
// Ends the program, once the error has been reported.
[[noreturn]] void FailScript();
