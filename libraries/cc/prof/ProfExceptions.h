#pragma once

/// The kernel's failures are told apart by their type alone: they carry no message and no data.
namespace prof
{

/// A solver got an equation it can't solve.
class MathFehler
{
};

/// A tool placement was used before it was set.
class TippunktFehler
{
};

/// A tool shape can't be built from its parameters, or can't answer an operation.
class WerkzeugFehler
{
};

class HohlWerkzeugFehler : public WerkzeugFehler
{
};

class HohlWerkzeugTeilFehler : public WerkzeugFehler
{
};

class NichtAlsHohlWerkzeugTeilMoeglichFehler : public HohlWerkzeugTeilFehler
{
};

/// A point, edge or triangle can't be built or answer.
class SimplexFehler
{
};

class KantenFehler : public SimplexFehler
{
};

class DreiecksFehler : public SimplexFehler
{
};

class MotionFehler
{
};

class BewegungsFehler : public MotionFehler
{
};

class TranslationsFehler : public MotionFehler
{
};

/// The check failed over this interval of the motion, but may succeed over a shorter one.
class DecreaseIntervalMayHelpFehler : public MotionFehler
{
};

} // namespace prof
