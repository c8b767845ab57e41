namespace Vantrel.Engine;

/// <summary>One side of a face in a half-edge mesh, linked to the sides around it.</summary>
public sealed class HalfEdge
{
    internal HalfEdge(PolyFace face, PolyEdge local, PolyEdge common) => (Face, Local, Common, Next, Previous) = (face, local, common, this, this);

    public PolyFace Face { get; }

    /// <summary>Ends of the side as corners of the face, in the direction in which the face's outline runs.</summary>
    public PolyEdge Local { get; }

    /// <summary>Ends of the side as welded indices, which all corners at one position have in common.</summary>
    public PolyEdge Common { get; }

    public HalfEdge Next { get; internal set; }
    public HalfEdge Previous { get; internal set; }

    /// <summary>The side of a neighbouring face that this one is paired with, or null.</summary>
    public HalfEdge? Opposite { get; internal set; }

    /// <summary>The next side of the same face at one of its two ends.</summary>
    public HalfEdge? Beside(int common) => common == Common.B ? Next : common == Common.A ? Previous : null;

    /// <summary>Enumerates the outline, beginning with this side.</summary>
    internal IEnumerable<HalfEdge> Loop()
    {
        HalfEdge side = this;
        do
        {
            yield return side;
            side = side.Next;
        }
        while (side != this);
    }

    /// <summary>
    /// All sides that leave the first point of this side, within one sheet of faces. At an opening they run from one rim to the other.
    /// </summary>
    internal List<HalfEdge> Fan(Predicate<PolyFace>? within, out bool isClosed)
    {
        HalfEdge first = this;
        isClosed = false;
        while (first.Previous.Opposite is { } before && within?.Invoke(before.Face) != false)
        {
            first = before;
            isClosed = first == this;
            if (isClosed)
                break;
        }

        List<HalfEdge> fan = [first];
        while (fan[^1].Opposite?.Next is { } next && next != first && within?.Invoke(next.Face) != false)
            fan.Add(next);
        return fan;
    }
}
