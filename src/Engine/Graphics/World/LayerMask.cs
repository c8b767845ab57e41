/*
 * Set operations on a 32-bit mask in which bit n stands for scene layer n, so Of(0, 2) gives 5.
 */
namespace Vantrel.Engine;

/// <summary>Set of scene layers, one bit each.</summary>
public readonly record struct LayerMask(int Bits)
{
    public static readonly LayerMask All = new(-1);
    public static readonly LayerMask None = new(0);

    public static LayerMask Of(params ReadOnlySpan<int> layers)
    {
        int bits = 0;
        foreach (int layer in layers)
            bits |= 1 << layer;
        return new LayerMask(bits);
    }

    /// <summary>
    /// The final &amp; 1 drops the copies of the sign bit that the shift brings in for negative
    /// masks.
    /// </summary>
    public bool Has(int layer) => (Bits >> layer & 1) != 0;
    public LayerMask Without(LayerMask other) => new(Bits & ~other.Bits);

    public static LayerMask operator |(LayerMask a, LayerMask b) => new(a.Bits | b.Bits);
    public static implicit operator LayerMask(int bits) => new(bits);
}
