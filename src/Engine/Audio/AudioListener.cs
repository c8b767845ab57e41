namespace Vantrel.Engine;

/// <summary>The player's ears, usually on a camera. If there are several, the one enabled last is used.</summary>
public sealed class AudioListener : SceneComponent
{
    /// <summary>
    /// Reference point for the Doppler effect, usually the player's vehicle: a camera that swings around it must not change the pitch of
    /// sounds.
    /// </summary>
    public Transform? Carrier { get; set; }

    protected override void OnEnabled() => SceneHost.Current.Service<AudioService>().Add(this);
    protected override void OnDisabled() => SceneHost.Current.Service<AudioService>().Remove(this);
}
