namespace Vantrel.Core;

/// <summary>The place in a scene where the weather lives. The weather ends when this goes.</summary>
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
