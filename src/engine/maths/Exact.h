#pragma once

/// Functions that give the same bits on every processor and compiler, unlike those of the C library. The code
/// that places hills, craters and stones uses them, since each player's computer works out the ground by
/// itself.
namespace engine::exact {

double Sin(double x); ///< |x| below 1e6
double Cos(double x);
double Tan(double x);
double Log(double x);             ///< x > 0
double Exp(double x);             ///< |x| below 700
double Pow(double x, double y);   ///< x ≥ 0; whole exponents up to 64 take any x
double Atan2(double y, double x); ///< 0 for (0, 0)
double Asin(double x);            ///< x is clamped to −1..1
double Acos(double x);

} // namespace engine::exact
