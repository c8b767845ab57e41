namespace Vantrel.Core;

/// <summary>On the walls around a map, which a mode may switch off.</summary>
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

/// <summary>On what a map's author needs and players do not.</summary>
public sealed class ExcludeFromBuildComponent : SceneComponent
{
    /// <summary>Whoever saves the scene leaves its object out.</summary>
    public bool IsExcluded { get; private set; }

    protected override void OnFirstFrame()
    {
        IsExcluded = true;
        GameLog.Info(LogModule.System, $"{Name} will be excluded from build...");
    }
}

/// <summary>Says which simpler forms are to be made of a combined mesh.</summary>
public sealed class MeshLodCombiner : SceneComponent
{
    public LodSetting[] lodSettings = [new()];

    /// <summary>The last form is a picture on a card.</summary>
    public bool isEnableImpostor = true;

    protected override void OnCreated()
    {
        for (int level = 0; level < lodSettings.Length; level++)
            lodSettings[level].lodLevel = level;
    }

    public sealed class LodSetting
    {
        public int lodLevel;

        /// <summary>The share of the triangles that stay.</summary>
        public float lodRatio = 0.4f;
    }
}

/// <summary>Names the simpler forms of a mesh that its author has made.</summary>
public sealed class MeshLodMeshComponent : SceneComponent
{
    public MeshLodSetting[] meshLodSetting = [];

    /// <summary>That level's, or else that of the next finer one that has any.</summary>
    public MeshLodSetting? GetLodSetting(int level) => meshLodSetting.Where(setting => setting.lodLevel >= 0 && setting.lodLevel <= level).MaxBy(static setting => setting.lodLevel);

    public sealed class MeshLodSetting
    {
        public int lodLevel = 1;
        public SceneObject? mesh;
    }
}

public sealed class BuildingLODComponent : BaseLODComponent;

/// <summary>On an object of which no simpler forms are to be made.</summary>
public sealed class IgnoreLODComponent : SceneComponent;

/// <summary>Maps of packages carry it on their trees. Plants choose their forms themselves here.</summary>
public sealed class TreeLODManager : SceneComponent;

/// <summary>Shows its object in one form, whatever the distance.</summary>
public sealed class RPNForceLODManager : SceneComponent
{
    public int lodLevel;

    protected override void OnFirstFrame() => Object.Get<LodGroup>()?.ForcedLevel = lodLevel;
}
