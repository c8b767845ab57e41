namespace Vantrel.Core.Data;

/// <summary>Direction in which a control moves vertices: along an axis of the part, or away from a point.</summary>
public enum ControlAxis : byte { X = 0, Y = 1, Z = 2, Pivot = 3 }

/// <summary>A control with which the player changes the shape of an authored mesh.</summary>
public sealed class MeshControlPair
{
    public string displayName = "DefaultControlPair";

    /// <summary>Indices of the points that the control moves, each of which may be several vertices.</summary>
    public int[] controlMeshPairIndex = [];
    public int scale = 1;
    public ControlAxis axis;

    /// <summary>The point from which the control moves vertices away, in the space of the mesh.</summary>
    public Vector3 pivotLocalPos;

    public bool isPivot => axis == ControlAxis.Pivot;
}
