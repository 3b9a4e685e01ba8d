// The peer of the game's start: a bare SDL window with one picture.
#include <SDL.h>

int main(int, char**) {
    SDL_Init(SDL_INIT_VIDEO);
    SDL_Window* window = SDL_CreateWindow("bare", 0, 0, 800, 600, 0);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, 0);
    const bool shown = renderer && SDL_RenderClear(renderer) == 0;
    SDL_RenderPresent(renderer);
    SDL_Quit();
    return shown ? 0 : 1;
}
