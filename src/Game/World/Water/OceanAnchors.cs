namespace Vantrel.Core;

/// <summary>Marks the water of a map: its object's height is the level at which shells splash, ships float and tanks drown.</summary>
public abstract class AbstractOceanComponent : SceneComponent
{
    private const float RetrySeconds = 1;

    /// <summary>Whether the map shows its water itself.</summary>
    public abstract bool IsReuseSceneObject { get; }

    /// <summary>Creates the water of the map. Returns false while there is no manager.</summary>
    public bool TryCreateOcean()
    {
        if (!OceanManager.IsValid)
            return false;

        OceanManager.Instance.AsyncInitialize(Transform.Position, Transform.Rotation, IsReuseSceneObject);
        return true;
    }

    protected override void OnFirstFrame() => CreateOceanAsync().Forget("Filling the map with water");

    private async Task CreateOceanAsync()
    {
        while (!TryCreateOcean())
            await Frame.Delay(RetrySeconds, Object.Token);
    }
}

/// <summary>The open sea, with waves and wakes.</summary>
public sealed class DefaultOceanComponent : AbstractOceanComponent
{
    public override bool IsReuseSceneObject => false;
}

/// <summary>Marks water that is part of the map's scene.</summary>
public sealed class SceneOceanComponent : AbstractOceanComponent
{
    public override bool IsReuseSceneObject => true;
}
