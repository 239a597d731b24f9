#pragma once

/// Functions that give the same bits on every processor and compiler, unlike those of the C library.
/// Everything that decides where a hill, crater or stone lies uses them, since each player computes the
/// ground alone.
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
