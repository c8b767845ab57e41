namespace Vantrel.Core;

public struct TankFireReloadSoundWrapperConfig
{
    public Transform? ffPoint;

    /// <summary>The gun's own sound; the usual one serves if it has none.</summary>
    public ReloadSndxSoundParameter? overrideParams;
}

/// <summary>Lets the player hear the end of a reload a moment before the gun is ready.</summary>
public sealed class TankFireReloadSoundWrapper : GameComponent<TankFireReloadSoundWrapperConfig>
{
    private ReloadSndxSoundParameter? _reloadSoundParam;
    private CancellationTokenSource? _cts;
    private SoundInstance _reloadInstance;
    private bool _isReloadPlayed;

    public override void OnActivate()
    {
        base.OnActivate();
        _reloadSoundParam = Config.overrideParams is { soundData: not null } own ? own : GameRoot.GlobalCoreConfig.builtInSoundConfig.reloadSoundParam;
        if (_reloadSoundParam.soundData is not { } sound)
            return;

        _cts = new CancellationTokenSource();
        SndxManager.Instance.WarmupEvent(sound.reloadEvent, Config.ffPoint!.Position, HandleLoaded, _cts.Token);
    }

    /// <summary>Once a frame.</summary>
    /// <param name="timeLeft">Seconds until the gun is ready.</param>
    /// <param name="isHeard">Not while somebody else has the gun.</param>
    public void UpdateReload(float timeLeft, bool isHeard)
    {
        if (_isReloadPlayed || _reloadSoundParam is not { } parameters || timeLeft >= parameters.advancePlayTime)
            return;

        _isReloadPlayed = true;
        if (isHeard)
            _reloadInstance.Start();
    }

    /// <summary>The next reload begins, so it can be heard again.</summary>
    public void OnResetReload(IBaseFireSystem fireSystem) => _isReloadPlayed = false;

    /// <inheritdoc cref="OnResetReload"/>
    public void OnFired(IBaseFireSystem fireSystem, long shotIndex) => _isReloadPlayed = false;

    public void Stop()
    {
        _cts?.Cancel();
        _cts?.Dispose();
        _cts = null;
        if (SndxManager.IsValid)
            SndxManager.Instance.StopReleaseEvent(_reloadInstance, isImmediate: false);
        _reloadInstance = default;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Stop();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _reloadSoundParam = null;
        _isReloadPlayed = false;
    }

    private void HandleLoaded(SoundInstance instance)
    {
        _reloadInstance = instance;
        SndxManager.Instance.AttachInstanceToSceneNode(instance, Config.ffPoint!);
    }
}
