namespace Vantrel.Core;

/// <summary>
/// Plays the sounds of the game. Callers name an event; its bank is loaded if necessary. An event that cannot be
/// played stays silent.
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

    /// <summary>Sets a global parameter, which applies to all sounds without a value of their own.</summary>
    public void SetGlobalParameter(string name, float value) => _audio.SetParameter(name, value);

    /// <summary>Overrides the camera as the listener's position for this frame.</summary>
    public void SetListenerTransform(Transform transform) => _audio.PlaceListener(transform.Position, transform.Rotation);

    /// <summary>Passes a sound that is ready to start to the callback. The caller must release it.</summary>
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

    /// <summary>Returns a sound that is ready to start; an invalid one if that fails or is cancelled.</summary>
    public async Task<LoadEventRet> AsyncWarmupEvent(SoundEventRef eventRef, Vector3 position, CancellationToken token)
    {
        if (!await SoundBankManager.Instance.AsyncTryLoadEvent(eventRef) || token.IsCancellationRequested)
            return LoadEventRet.Invalid;

        SoundInstance instance = _audio.Create(eventRef.guid);
        SetPosition(position, instance);
        return new LoadEventRet(instance, instance.IsValid);
    }

    /// <summary>Plays a sound.</summary>
    /// <param name="eventRef">GUID or name of the sound's event.</param>
    /// <param name="position">Where it is.</param>
    /// <param name="onLoadComplete">Called just before it starts, to set volume, parameters and the object to follow.</param>
    /// <param name="token">The lifetime of the sound's owner.</param>
    public void PostEvent(SoundEventRef eventRef, Vector3 position, Action<SoundInstance>? onLoadComplete, CancellationToken token)
    {
        WarmupEvent(eventRef, position, Begin, token);

        void Begin(SoundInstance instance)
        {
            onLoadComplete?.Invoke(instance);
            instance.Start();
        }
    }

    /// <summary>Plays a sound and returns it. The caller must release it.</summary>
    public async Task<LoadEventRet> AsyncPostEvent(SoundEventRef eventRef, Vector3 position, CancellationToken token)
    {
        LoadEventRet sound = await AsyncWarmupEvent(eventRef, position, token);
        sound.Instance.Start();
        return sound;
    }

    /// <summary>Plays a sound once, and releases it by itself.</summary>
    /// <param name="eventRef">GUID or name of the sound's event.</param>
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

    /// <summary>Stops and releases a sound.</summary>
    /// <param name="instance">The sound.</param>
    /// <param name="isImmediate">False to fade it out.</param>
    public void StopReleaseEvent(SoundInstance instance, bool isImmediate)
    {
        instance.Stop(isImmediate);
        ReleaseEvent(instance);
    }

    /// <summary>Releases a sound, which may play to its end.</summary>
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
