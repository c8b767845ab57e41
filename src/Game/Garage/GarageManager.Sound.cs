namespace Vantrel.Core;

// Music and sounds of the garage.
public sealed partial class GarageManager
{
    private readonly Lifetime _soundWait = new();
    private SoundInstance _eventInstance;

    /// <summary>Starts the garage's sound.</summary>
    public async Task AsyncReloadSound()
    {
        ReleaseSound();
        if (!SoundBankManager.Instance.TryGetGarageSound(out BackgroundSoundData? sound))
            return;

        CancellationToken wait = _soundWait.Begin();
        SoundInstance instance = (await SndxManager.Instance.AsyncPostEvent(sound.soundReference, Vector3.Zero, wait)).Instance;
        if (!wait.IsCancellationRequested)
            _eventInstance = instance;
    }

    /// <summary>Restarts the music if it has ended, since music from packages may not be a loop.</summary>
    private void KeepSoundPlaying()
    {
        if (_eventInstance is { IsValid: true, IsPlaying: false })
            _eventInstance.Start();
    }

    private void ReleaseSound()
    {
        _soundWait.End();
        SndxManager.Instance.StopReleaseEvent(_eventInstance, isImmediate: false);
        _eventInstance = default;
    }
}
