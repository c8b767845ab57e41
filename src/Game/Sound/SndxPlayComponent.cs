namespace Vantrel.Core;

/// <summary>Starts a sound when its object, a part of the map or an effect, becomes active.</summary>
public sealed class SndxPlayComponent : SceneComponent
{
    public SoundEventRef eventReference;
    public PlayParm[] playParams = [];

    /// <summary>Whether the sound stops when the object is disabled. If not, it plays to its end.</summary>
    public bool isStopEventOnDisable = true;

    /// <summary>Whether the sound stays silent if the camera is more than <see cref="customSoundMaxDistance"/> metres away when it begins.</summary>
    public bool isCustomSoundMaxDistance;
    public int customSoundMaxDistance = 50;

    private SoundInstance _eventInstance;
    private readonly Lifetime _life = new();

    protected override void OnEnabled()
    {
        if (!eventReference.IsEmpty && SndxEventPool.IsValid && !IsTooFar())
            PlayWhenLoaded(_life.Begin()).Forget("A sound of the scene");
    }

    protected override void OnDisabled()
    {
        _life.End();
        if (isStopEventOnDisable && SndxEventPool.IsValid)
            SndxEventPool.Instance.Return(eventReference, _eventInstance, isImmediate: false);
        else if (!isStopEventOnDisable && SndxManager.IsValid)
            SndxManager.Instance.ReleaseEvent(_eventInstance);
        _eventInstance = default;
    }

    private bool IsTooFar() => isCustomSoundMaxDistance && CamManager.Instance.GetGameCamera() is { } camera &&
        Vector3.Distance(camera.Transform.Position, Transform.Position) > customSoundMaxDistance;

    private async Task PlayWhenLoaded(CancellationToken token)
    {
        if (!await SoundBankManager.Instance.AsyncTryLoadEvent(eventReference) || token.IsCancellationRequested)
            return;

        _eventInstance = SndxEventPool.Instance.Rent(eventReference);
        _eventInstance.SetPosition(Transform.Position);
        foreach (PlayParm parameter in playParams)
            _eventInstance.SetParameter(parameter.key, parameter.value);
        _eventInstance.Start();
        _eventInstance.Follow(Transform);
    }

    public sealed class PlayParm
    {
        public string key = "";
        public float value;
    }
}
