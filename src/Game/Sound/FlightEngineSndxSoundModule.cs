using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct FlightEngineSndxSoundModuleConfig
{
    public FlightInitSystem? initSystem;
    public FlightSndxSoundData? soundData;
    public Engine? engine;
}

/// <summary>Sound of an aircraft's engine or rotor. Its parameter is the real engine speed in rpm, not a percentage.</summary>
public sealed class FlightEngineSndxSoundModule : GameComponent<FlightEngineSndxSoundModuleConfig>, IUpdatable, IPawnControlledComponent
{
    private readonly Lifetime _life = new();
    private SoundInstance _engineRunningInstance, _engineRunningInteriorInstance;
    private bool _isLocalPlayer, _isInterior;

    public override int UpdateOrder => ComponentOrder.Visual;

    /// <summary>
    /// The player's own engines run in phase and add up, so each gets a fraction of the volume of one.
    /// Engines of other aircraft are detuned.
    /// </summary>
    private float Share => _isLocalPlayer ? 1f / Math.Max(1, Config.initSystem!.GetEngines().Count(engine => ((Engine)engine).SoundsLike(Config.soundData!))) : 1;

    public override void OnActivate()
    {
        base.OnActivate();
        _isLocalPlayer = Config.initSystem!.IsLocalPlayer();
        Begin();
    }

    public void OnControllerChanging() { }

    /// <summary>Changes the sounds if the local player takes over the aircraft or leaves it: his aircraft has a set of its own.</summary>
    public void OnControllerChanged()
    {
        if (Config.initSystem!.IsLocalPlayer() == _isLocalPlayer)
            return;

        End();
        (_isLocalPlayer, _isInterior) = (!_isLocalPlayer, false);
        Begin();
    }

    /// <summary>Switches between the cockpit and the exterior sound.</summary>
    public void SetInteriorMode(bool isInterior)
    {
        _isInterior = isInterior;
        _engineRunningInstance.SetVolume(isInterior ? 0 : Share);
        _engineRunningInteriorInstance.SetVolume(isInterior ? Share : 0);
    }

    public void Update(float dt)
    {
        _engineRunningInstance.SetParameter(SndxParameterConst.RPM, Config.engine!.CurrentRPM);
        _engineRunningInteriorInstance.SetParameter(SndxParameterConst.RPM, Config.engine.CurrentRPM);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        End();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isLocalPlayer = _isInterior = false;
    }

    private void Begin()
    {
        FlightSndxSoundData sounds = Config.soundData!;
        _life.Begin();
        Post(_isLocalPlayer ? sounds.runningEvent : sounds.runningAIEvent, sound => _engineRunningInstance = sound);
        if (_isLocalPlayer)
            Post(sounds.runningInteriorEvent, sound => _engineRunningInteriorInstance = sound);
    }

    private void End()
    {
        _life.End();
        if (SndxManager.IsValid)
        {
            SndxManager.Instance.StopReleaseEvent(_engineRunningInstance, isImmediate: false);
            SndxManager.Instance.StopReleaseEvent(_engineRunningInteriorInstance, isImmediate: false);
        }

        _engineRunningInstance = _engineRunningInteriorInstance = default;
    }

    private void Post(SoundEventRef sound, Action<SoundInstance> keep) => SndxManager.Instance.WarmupEvent(sound, transform!.Position, instance =>
    {
        keep(instance);
        SetInteriorMode(_isInterior);
        instance.SetParameter(SndxParameterConst.RPM, Config.engine!.CurrentRPM);
        instance.Follow(transform!);
        instance.Start();
    }, _life.Token);
}
