namespace Vantrel.Engine;

/// <summary>The player's ears, usually on a camera. Of several, the one that was switched on last hears.</summary>
public sealed class AudioListener : SceneComponent
{
    /// <summary>What the player rides on, if the ears move around it.</summary>
    public Transform? Carrier { get; set; }

    protected override void OnEnabled() => SceneHost.Current.Service<AudioService>().Add(this);
    protected override void OnDisabled() => SceneHost.Current.Service<AudioService>().Remove(this);
}
