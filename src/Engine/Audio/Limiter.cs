namespace Vantrel.Engine;

/// <summary>
/// Look-ahead limiter: turns the sound down before it clips. It looks a millisecond ahead, so that even the first wave of an
/// explosion fits.
/// </summary>
internal sealed class Limiter
{
    private const int Piece = Mixer.BlockLength / 10;
    private const float MaxPeak = 0.97f;

    /// <summary>Greatest rise of the gain within one piece.</summary>
    private const float Recovery = 0.004f;

    private readonly float[] _left = new float[Piece], _right = new float[Piece];

    /// <summary>The gain at the start of the delayed piece, and the greatest gain at which that piece does not clip.</summary>
    private float _gain = 1, _fitting = 1;

    public void Apply(Span<float> left, Span<float> right)
    {
        for (int start = 0; start < left.Length; start += Piece)
            Apply(left.Slice(start, Piece), right.Slice(start, Piece), _left, _right);
    }

    private void Apply(Span<float> left, Span<float> right, Span<float> waitingLeft, Span<float> waitingRight)
    {
        float peak = MathF.Max(MixMath.Peak(left), MixMath.Peak(right)), fitting = peak > MaxPeak ? MaxPeak / peak : 1;

        // The gain changes linearly, so the whole piece fits if both of its ends do.
        float end = MathF.Min(MathF.Min(_fitting, fitting), _gain + Recovery);
        float step = (end - _gain) / Piece, gain = _gain;
        for (int i = 0; i < Piece; i++)
        {
            (left[i], waitingLeft[i]) = (waitingLeft[i] * gain, left[i]);
            (right[i], waitingRight[i]) = (waitingRight[i] * gain, right[i]);
            gain += step;
        }

        (_gain, _fitting) = (end, fitting);
    }
}
