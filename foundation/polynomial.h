#pragma once

#include <vector>

// Appends the real roots of a t^2 + b t + c from 0 to 1; gives how many it appended.
int QuadraticRootsInUnitInterval(double a, double b, double c, std::vector<double>& roots);

// Replaces `roots` by the real roots of c0 + c1 t + c2 t^2 + c3 t^3; gives the number in the list.
// A fourth power is not solved: the list then stays as it is.
int PolynomialRoots(std::vector<double> coefficients, std::vector<double>& roots);
