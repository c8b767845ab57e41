namespace Vantrel.Core;

/// <summary>Marks the walls around a map, which a mode may switch off.</summary>
public sealed class MapBoundaryComponent : SceneComponent
{
    protected override void OnCreated()
    {
        if (PointManager.IsValid)
            PointManager.Instance.AddMapBoundary(this);
    }

    protected override void OnRemoved()
    {
        if (PointManager.IsValid)
            PointManager.Instance.RemoveMapBoundary(this);
    }
}

/// <summary>Marks objects that the author of a map needs, and players do not.</summary>
public sealed class ExcludeFromBuildComponent : SceneComponent
{
    /// <summary>Whether the object should be left out when the scene is saved. Has no effect.</summary>
    public bool IsExcluded { get; private set; }

    protected override void OnFirstFrame()
    {
        IsExcluded = true;
        GameLog.Info(LogModule.System, $"{Name} will be excluded from build...");
    }
}

/// <summary>LOD settings of a combined mesh.</summary>
public sealed class MeshLodCombiner : SceneComponent
{
    public LodSetting[] lodSettings = [new()];

    /// <summary>Whether the last LOD is an impostor.</summary>
    public bool isEnableImpostor = true;

    protected override void OnCreated()
    {
        for (int level = 0; level < lodSettings.Length; level++)
            lodSettings[level].lodLevel = level;
    }

    public sealed class LodSetting
    {
        public int lodLevel;

        /// <summary>Fraction of the triangles that is kept.</summary>
        public float lodRatio = 0.4f;
    }
}

/// <summary>LOD meshes that the author of a mesh has made.</summary>
public sealed class MeshLodMeshComponent : SceneComponent
{
    public MeshLodSetting[] meshLodSetting = [];

    /// <summary>The setting of this level, or of the next finer one that has any.</summary>
    public MeshLodSetting? GetLodSetting(int level) => meshLodSetting.Where(setting => setting.lodLevel >= 0 && setting.lodLevel <= level).MaxBy(static setting => setting.lodLevel);

    public sealed class MeshLodSetting
    {
        public int lodLevel = 1;
        public SceneObject? mesh;
    }
}

public sealed class BuildingLODComponent : BaseLODComponent;

/// <summary>Marks an object for which no LODs should be made. Has no effect.</summary>
public sealed class IgnoreLODComponent : SceneComponent;

/// <summary>Marks a tree of a map. Has no function: plants choose their LODs themselves.</summary>
public sealed class TreeLODManager : SceneComponent;

/// <summary>Forces a fixed LOD, whatever the distance.</summary>
public sealed class RPNForceLODManager : SceneComponent
{
    public int lodLevel;

    protected override void OnFirstFrame() => Object.Get<LodGroup>()?.ForcedLevel = lodLevel;
}
