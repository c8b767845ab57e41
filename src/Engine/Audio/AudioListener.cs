namespace Vantrel.Engine;

/// <summary>The player's ears, usually on a camera. Of several, the one that was switched on last hears.</summary>
public sealed class AudioListener : SceneComponent
{
    protected override void OnEnabled() => SceneHost.Current.Service<AudioService>().Add(this);
    protected override void OnDisabled() => SceneHost.Current.Service<AudioService>().Remove(this);
}
