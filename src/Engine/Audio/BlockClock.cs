namespace Vantrel.Engine;

/// <summary>Converts passing time into whole blocks of samples.</summary>
internal struct BlockClock
{
    private double _rest;

    /// <returns>Number of blocks that have become due.</returns>
    public int Advance(double seconds)
    {
        // Frames of exactly two blocks must not miss one by a rounding error.
        _rest += seconds;
        int due = (int)(_rest / Mixer.BlockSeconds + 1e-6);
        _rest = Math.Max(0, _rest - due * Mixer.BlockSeconds);
        return due;
    }
}
