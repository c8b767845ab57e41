namespace Vantrel.Core;

public struct FlightEngineSndxSoundModuleConfig
{
    public FlightInitSystem? initSystem;
    public FlightSndxSoundData? soundData;
    public Engine? engine;
}

/// <summary>The noise of an aircraft's engine or rotor. It is told the real revolutions per minute, not a share of them.</summary>
public sealed class FlightEngineSndxSoundModule : GameComponent<FlightEngineSndxSoundModuleConfig>, IUpdatable
{
    private CancellationTokenSource? _cts;
    private SoundInstance _engineRunningInstance, _engineRunningInteriorInstance;
    private bool _isInterior;

    public override int UpdateOrder => ComponentOrder.Visual;

    public override void OnActivate()
    {
        base.OnActivate();
        FlightSndxSoundData sounds = Config.soundData!;
        bool isLocalPlayer = BaseInitSystem.IsLocalPlayer(Config.initSystem!.InstanceNetType);
        _cts = new CancellationTokenSource();
        Post(isLocalPlayer ? sounds.runningEvent : sounds.runningAIEvent, sound => _engineRunningInstance = sound);
        if (isLocalPlayer)
            Post(sounds.runningInteriorEvent, sound => _engineRunningInteriorInstance = sound);
    }

    /// <summary>As it is heard in the cockpit, or from outside.</summary>
    public void SetInteriorMode(bool isInterior)
    {
        _isInterior = isInterior;
        _engineRunningInstance.SetVolume(isInterior ? 0 : 1);
        _engineRunningInteriorInstance.SetVolume(isInterior ? 1 : 0);
    }

    public void Update(float dt)
    {
        _engineRunningInstance.SetParameter(SndxParameterConst.RPM, Config.engine!.CurrentRPM);
        _engineRunningInteriorInstance.SetParameter(SndxParameterConst.RPM, Config.engine.CurrentRPM);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _cts?.Cancel();
        _cts?.Dispose();
        if (!SndxManager.IsValid)
            return;

        SndxManager.Instance.StopReleaseEvent(_engineRunningInstance, isImmediate: false);
        SndxManager.Instance.StopReleaseEvent(_engineRunningInteriorInstance, isImmediate: false);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _cts = null;
        _engineRunningInstance = _engineRunningInteriorInstance = default;
        _isInterior = false;
    }

    private void Post(SoundEventRef sound, Action<SoundInstance> keep) => SndxManager.Instance.WarmupEvent(sound, transform!.Position, instance =>
    {
        keep(instance);
        SetInteriorMode(_isInterior);
        instance.SetParameter(SndxParameterConst.RPM, Config.engine!.CurrentRPM);
        instance.Follow(transform!);
        instance.Start();
    }, _cts!.Token);
}
