namespace Vantrel.Core;

public struct TankFireReloadSoundWrapperConfig
{
    public Transform? ffPoint;

    /// <summary>The gun's own reload sound; null for the default one.</summary>
    public ReloadSndxSoundParameter? overrideParams;
}

/// <summary>Lets the player hear the end of a reload a moment before the gun is ready.</summary>
public sealed class TankFireReloadSoundWrapper : GameComponent<TankFireReloadSoundWrapperConfig>
{
    private ReloadSndxSoundParameter? _reloadSoundParam;
    private readonly Lifetime _life = new();
    private SoundInstance _reloadInstance;

    /// <summary>False during the last moments of a reload, so that its sound starts only once.</summary>
    private bool _isArmed;

    public override void OnActivate()
    {
        base.OnActivate();
        _reloadSoundParam = Config.overrideParams is { soundData: not null } own ? own : GameRoot.GlobalCoreConfig.builtInSoundConfig.reloadSoundParam;
        if (_reloadSoundParam.soundData is { } sound)
            SndxManager.Instance.WarmupEvent(sound.reloadEvent, Config.ffPoint!.Position, HandleLoaded, _life.Begin());
    }

    /// <summary>Starts the sound when the reload is about to end.</summary>
    /// <param name="timeLeft">Seconds until the gun is ready.</param>
    /// <param name="isHeard">Whether the local player controls the gun.</param>
    public void UpdateReload(float timeLeft, bool isHeard)
    {
        if (_reloadSoundParam is not { } parameters)
            return;

        bool isEnding = timeLeft > 0 && timeLeft < parameters.advancePlayTime;
        if (isEnding && _isArmed && isHeard)
            _reloadInstance.Start();
        _isArmed = !isEnding;
    }

    public void Stop()
    {
        _life.End();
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
        _isArmed = false;
    }

    private void HandleLoaded(SoundInstance instance)
    {
        _reloadInstance = instance;
        SndxManager.Instance.AttachInstanceToSceneNode(instance, Config.ffPoint!);
    }
}
