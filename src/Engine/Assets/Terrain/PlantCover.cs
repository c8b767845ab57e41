namespace Vantrel.Engine;

/// <summary>Plants of a map. There may be thousands, too many to be scene objects.</summary>
[StoredName("PlantCover")]
public sealed class PlantCover : RecordAsset
{
    public List<PlantKind> Kinds = [];
}

/// <summary>Plants that look alike, and where they stand.</summary>
public sealed class PlantKind
{
    public string Name = "";

    /// <summary>LOD meshes: up to three, the finest first. Each is one metre high, with its foot at the origin.</summary>
    public List<Mesh> Levels = [];
    public Material? Material;

    /// <summary>Material of the last level, if that is a billboard.</summary>
    public Material? CardMaterial;

    /// <summary>Four numbers a plant: X, Y and Z of its foot, and its height.</summary>
    public float[] Places = [];

    /// <summary>
    /// Rotation of each plant about the vertical axis, in degrees. If the array is empty, the rotation depends on the position.
    /// </summary>
    public float[] Turns = [];

    public int Count => Places.Length / 4;

    public Vector3 FootOf(int plant) => new(Places[plant * 4], Places[plant * 4 + 1], Places[plant * 4 + 2]);
    public float HeightOf(int plant) => Places[plant * 4 + 3];

    /// <summary>Rotation of a plant about the vertical axis, in degrees.</summary>
    public float TurnOf(int plant) => Turns.Length > 0 ? Turns[plant] : (Places[plant * 4] * 47 + Places[plant * 4 + 2] * 31) % 360;
}
