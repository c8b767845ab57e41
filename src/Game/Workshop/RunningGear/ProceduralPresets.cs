namespace Vantrel.Core.Data;

// Presets of models for the player. Designs store only their indices.

public sealed class ProceduralWheelPreset
{
    public LocalizedName WheelName = new();
    public AssetProp VisualModel = new();
}

public sealed class ProceduralTrackPreset
{
    public LocalizedName TrackName = new();

    /// <summary>Models of the links, which alternate along the belt.</summary>
    public List<AssetProp> LeftTrackMeshes = [];
    public List<AssetProp> RightTrackMeshes = [];

    /// <summary>Distance from link to link.</summary>
    public float TrackDistance = 0.1f;
}

/// <summary>Model of a wheel mount.</summary>
public sealed class ProceduralWheelMountPreset
{
    public LocalizedName MountName = new();
    public AssetProp VisualModel = new();
}
