namespace Vantrel.Core;

/// <summary>Sorts units by their distance to a point, the nearest first.</summary>
public sealed class DistanceToPointComparer : IComparer<BaseInitSystem>
{
    public Vector3 Origin;

    public int Compare(BaseInitSystem? a, BaseInitSystem? b) => SquaredDistanceOf(a).CompareTo(SquaredDistanceOf(b));

    private float SquaredDistanceOf(BaseInitSystem? unit) => unit is null ? float.PositiveInfinity : Vector3.DistanceSquared(unit.GetPosition(), Origin);
}
