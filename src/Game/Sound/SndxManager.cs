namespace Vantrel.Core;

/// <summary>
/// Plays every sound of the game. Who wants one names its event; the bank that holds it is loaded when it is first needed. An
/// event that cannot be played is silent, and the log has said why.
/// </summary>
public sealed class SndxManager : IManager<SndxManager>
{
    private AudioService _audio = null!;

    /// <summary>Sets the volume of one of the groups in <see cref="SndxVCAConst"/>.</summary>
    public void SetVCAVolume(string vcaPath, float volume)
    {
        if (!_audio.SetBusVolume(vcaPath, volume))
            GameLog.Error(LogModule.Audio, $"Failed to find vca: {vcaPath} to set volume");
    }

    /// <summary>Silences everything, as while maps change.</summary>
    public void Mute(bool isMute) => _audio.IsMuted = isMute;

    /// <summary>Sets a parameter of all sounds that have not been given a value of their own.</summary>
    public void SetGlobalParameter(string name, float value) => _audio.SetParameter(name, value);

    /// <summary>Where the player hears from in this frame, if that is not the camera.</summary>
    public void SetListenerTransform(Transform transform) => _audio.PlaceListener(transform.Position, transform.Rotation);

    /// <summary>Hands over a sound that is ready to start. Who gets it releases it.</summary>
    public void WarmupEvent(SoundEventRef eventRef, Vector3 position, Action<SoundInstance> onComplete, CancellationToken token)
    {
        WarmUp().Forget("Making a sound ready");

        async Task WarmUp()
        {
            LoadEventRet sound = await AsyncWarmupEvent(eventRef, position, token);
            if (sound.IsValid)
                onComplete(sound.Instance);
        }
    }

    /// <summary>Gives a sound that is ready to start.</summary>
    public async Task<LoadEventRet> AsyncWarmupEvent(SoundEventRef eventRef, Vector3 position, CancellationToken token)
    {
        if (!await SoundBankManager.Instance.AsyncTryLoadEvent(eventRef) || token.IsCancellationRequested)
            return LoadEventRet.Invalid;

        SoundInstance instance = _audio.Create(eventRef.guid);
        SetPosition(position, instance);
        return new LoadEventRet(instance, instance.IsValid);
    }

    /// <summary>Plays a sound.</summary>
    /// <param name="eventRef">Its event.</param>
    /// <param name="position">Where it is.</param>
    /// <param name="onLoadComplete">Called just before it starts: volume, parameters and whom it follows are set here.</param>
    /// <param name="token">Of whoever the sound belongs to.</param>
    public void PostEvent(SoundEventRef eventRef, Vector3 position, Action<SoundInstance>? onLoadComplete, CancellationToken token)
    {
        WarmupEvent(eventRef, position, Begin, token);

        void Begin(SoundInstance instance)
        {
            onLoadComplete?.Invoke(instance);
            instance.Start();
        }
    }

    /// <summary>Plays a sound and gives it back, for whoever wants to stop it.</summary>
    public async Task<LoadEventRet> AsyncPostEvent(SoundEventRef eventRef, Vector3 position, CancellationToken token)
    {
        LoadEventRet sound = await AsyncWarmupEvent(eventRef, position, token);
        sound.Instance.Start();
        return sound;
    }

    /// <summary>Plays a sound once that nobody has to care about.</summary>
    /// <param name="eventRef">Its event.</param>
    /// <param name="position">Where it is.</param>
    /// <param name="volume">1 is as recorded.</param>
    public void AsyncPlayOneShot(SoundEventRef eventRef, Vector3 position, float volume = 1)
    {
        WarmupEvent(eventRef, position, Play, CancellationToken.None);

        void Play(SoundInstance instance)
        {
            instance.SetVolume(volume);
            instance.Start();
            instance.Release();
        }
    }

    public void SetPosition(Vector3 position, SoundInstance instance) => instance.SetPosition(position);
    public bool IsPlaying(SoundInstance instance) => instance.IsPlaying;

    /// <summary>Lets a sound move along with a node.</summary>
    public void AttachInstanceToSceneNode(SoundInstance instance, Transform transform) => instance.Follow(transform);
    public void PauseEvent(SoundInstance instance, bool isPaused) => instance.SetPaused(isPaused);

    /// <summary>Ends a sound that one has started.</summary>
    /// <param name="instance">The sound.</param>
    /// <param name="isImmediate">Or it fades away.</param>
    public void StopReleaseEvent(SoundInstance instance, bool isImmediate)
    {
        instance.Stop(isImmediate);
        ReleaseEvent(instance);
    }

    /// <summary>Gives a sound back that may play to its end.</summary>
    public void ReleaseEvent(SoundInstance instance)
    {
        instance.Follow(null);
        instance.Release();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _audio = SceneHost.Current.Service<AudioService>();
        foreach (string path in SndxVCAConst.All)
            _audio.AddBus(path, restsWithTime: SndxVCAConst.RestWithTime.Contains(path));
    }
}
