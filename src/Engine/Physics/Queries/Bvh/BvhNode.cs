using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>Node of a <see cref="Bvh"/>: eight AABBs as a structure of arrays for SIMD, each with a child node, a leaf or nothing.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct BvhNode
{
    public const int Width = 8;

    /// <summary>Child of an empty slot. The box there is inverted, so nothing touches it.</summary>
    public const int None = int.MinValue;

    public Vector256<float> MinX, MinY, MinZ, MaxX, MaxY, MaxZ;

    /// <summary>The child of each slot: the index of a node, or below 0 the complement of a leaf's number.</summary>
    public Vector256<int> Children;

    public static BvhNode Empty()
    {
        BvhNode node = default;
        for (int i = 0; i < Width; i++)
            node.Clear(i);
        return node;
    }

    /// <summary>Slab test of all boxes (Kay and Kajiya, 1986). Returns a bit for each child that the swept box hits within a distance.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly uint Intersect(in SweptBox sweep, float distance)
    {
        Vector256<float> a = (MinX - sweep.LowX) * sweep.InverseX;
        Vector256<float> b = (MaxX - sweep.HighX) * sweep.InverseX;
        Vector256<float> enter = Vector256.Min(a, b);
        Vector256<float> leave = Vector256.Max(a, b);
        a = (MinY - sweep.LowY) * sweep.InverseY;
        b = (MaxY - sweep.HighY) * sweep.InverseY;
        enter = Vector256.Max(enter, Vector256.Min(a, b));
        leave = Vector256.Min(leave, Vector256.Max(a, b));
        a = (MinZ - sweep.LowZ) * sweep.InverseZ;
        b = (MaxZ - sweep.HighZ) * sweep.InverseZ;
        enter = Vector256.Max(enter, Vector256.Min(a, b));
        leave = Vector256.Min(leave, Vector256.Max(a, b));
        enter = Vector256.Max(enter, Vector256<float>.Zero);
        leave = Vector256.Min(leave, Vector256.Create(distance));
        // Empty slots have inverted boxes at infinity. The slab test alone would take these for boxes that fill all space.
        return (Vector256.LessThanOrEqual(enter, leave) & Vector256.LessThanOrEqual(MinX, MaxX)).ExtractMostSignificantBits();
    }

    /// <summary>Returns a bit for each child whose box touches the given one.</summary>
    public readonly uint Overlap(in Bounds box) => (
        Vector256.LessThanOrEqual(MinX, Vector256.Create(box.Max.X)) & Vector256.GreaterThanOrEqual(MaxX, Vector256.Create(box.Min.X)) &
        Vector256.LessThanOrEqual(MinY, Vector256.Create(box.Max.Y)) & Vector256.GreaterThanOrEqual(MaxY, Vector256.Create(box.Min.Y)) &
        Vector256.LessThanOrEqual(MinZ, Vector256.Create(box.Max.Z)) & Vector256.GreaterThanOrEqual(MaxZ, Vector256.Create(box.Min.Z))).ExtractMostSignificantBits();

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly int Child(int slot) =>
        Unsafe.Add(ref Unsafe.As<Vector256<int>, int>(ref Unsafe.AsRef(in Children)), slot);

    public readonly Bounds Box(int slot)
    {
        ref float first = ref Unsafe.As<Vector256<float>, float>(ref Unsafe.AsRef(in MinX));
        return new Bounds(
            new Vector3(Unsafe.Add(ref first, slot), Unsafe.Add(ref first, Width + slot), Unsafe.Add(ref first, 2 * Width + slot)),
            new Vector3(Unsafe.Add(ref first, 3 * Width + slot), Unsafe.Add(ref first, 4 * Width + slot), Unsafe.Add(ref first, 5 * Width + slot)));
    }

    public readonly Bounds GetBounds()
    {
        Bounds all = Bounds.Empty;
        for (int i = 0; i < Width; i++)
            all = all.Union(Box(i));
        return all;
    }

    public void SetBox(int slot, in Bounds box)
    {
        ref float first = ref Unsafe.As<Vector256<float>, float>(ref MinX);
        Unsafe.Add(ref first, slot) = box.Min.X;
        Unsafe.Add(ref first, Width + slot) = box.Min.Y;
        Unsafe.Add(ref first, 2 * Width + slot) = box.Min.Z;
        Unsafe.Add(ref first, 3 * Width + slot) = box.Max.X;
        Unsafe.Add(ref first, 4 * Width + slot) = box.Max.Y;
        Unsafe.Add(ref first, 5 * Width + slot) = box.Max.Z;
    }

    public void Set(int slot, int child, in Bounds box)
    {
        Unsafe.Add(ref Unsafe.As<Vector256<int>, int>(ref Children), slot) = child;
        SetBox(slot, box);
    }

    public void Clear(int slot) => Set(slot, None, Bounds.Empty);
}
