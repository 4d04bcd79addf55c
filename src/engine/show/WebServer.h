#pragma once

/// The web server is a program of its own, in the folder "WebServer" beside this one. It runs while a show is open
/// whose settings ask for it. A program that is missing or fails is not reported.
void StartWebServer();
void StopWebServer();
