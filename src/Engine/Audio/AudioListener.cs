namespace Vantrel.Engine;

/// <summary>The player's ears, usually on a camera. If there are several, the one enabled last is used.</summary>
public sealed class AudioListener : SceneComponent
{
    /// <summary>What the player rides on, if the listener moves around it.</summary>
    public Transform? Carrier { get; set; }

    protected override void OnEnabled() => SceneHost.Current.Service<AudioService>().Add(this);
    protected override void OnDisabled() => SceneHost.Current.Service<AudioService>().Remove(this);
}
