#include "features/GameQuestions.h"

namespace match {

GameQuestions::GameQuestions() = default;
GameQuestions::~GameQuestions() = default;

}  // namespace match
