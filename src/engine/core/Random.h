#pragma once

/// A random whole number from a to b, both included, whichever is greater.
int RandomIntBetween(int a, int b);
/// The same for real numbers, in steps of a thousandth.
double RandomRealBetween(double a, double b);
