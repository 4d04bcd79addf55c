// Gives the compiled-in resources a library, so that tests see them too.
