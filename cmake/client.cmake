# The half with a screen: the engine, the game's layer over it and the program `quarvel`.
