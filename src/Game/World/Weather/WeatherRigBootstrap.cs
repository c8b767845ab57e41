namespace Vantrel.Core;

/// <summary>The root of the weather's objects in a scene. When this object is removed, the weather ends.</summary>
public sealed class WeatherRigBootstrap : SceneComponent
{
    /// <summary>The sun by day, the moon by night.</summary>
    public Light? celestialLight;

    protected override void OnEnabled() => WeatherSystem.Instance.AttachRig(this);

    protected override void OnDisabled()
    {
        if (WeatherSystem.IsValid)
            WeatherSystem.Instance.DetachRig(this);
    }
}
