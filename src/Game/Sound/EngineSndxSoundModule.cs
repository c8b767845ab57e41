using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct EngineSndxSoundModuleConfig
{
    public VehicleEngineSndxSoundData? soundData;
    public VehicleInitSystem? vehicle;
    public IVehicleController? controller;
}

/// <summary>
/// The noise of a drive: engine, tracks and the ground under them. The local player hears his engine from within while looking through the
/// sight; other vehicles have fewer sounds, of lower priority.
/// </summary>
public sealed class EngineSndxSoundModule : GameComponent<EngineSndxSoundModuleConfig>, IUpdatable, IQuarterTickable, IPawnControlledComponent
{
    /// <summary>At full volume, the tracks of other vehicles would drown everything else.</summary>
    private const float TrackVolumeOfOthers = 0.25f;

    private readonly Lifetime _life = new();
    private bool _isLocalPlayer;
    private bool _inZoomState;
    private bool _isBroken;
    private EEngineType _activeEngineType;
    private eSurfaceMaterial _defaultSurfaceMaterial;
    private SoundInstance _engineStartInstance, _engineRunningInstance, _engineRunningInteriorInstance, _trackInstance, _surfaceInstance;

    private VehicleEngineSndxSoundData Sounds => Config.soundData!;
    private VehicleInitSystem Vehicle => Config.vehicle!;
    private PassiveWaterInteractComponent? Water => Vehicle.vehicleComponents.passiveWaterInteractComponent;
    private bool IsActive => Sounds.engineType == _activeEngineType;

    /// <summary>Sets the active drive. The others are silent, except for a ground vehicle's engine.</summary>
    public void SetActiveType(EEngineType engineType)
    {
        _activeEngineType = engineType;
        RefreshVolumes();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        Vehicle.vehicleComponents.engineSndxSoundModules.Add(this);
        _activeEngineType = Vehicle.vehicleComponents.multiInputWrapper!.engineType;
        _isLocalPlayer = Vehicle.IsLocalPlayer();
        _defaultSurfaceMaterial = MapDataManager.Instance.currentMap?.GetMapSeason() switch
        {
            MapData.Season.Summer => eSurfaceMaterial.Sand,
            MapData.Season.Winter => eSurfaceMaterial.Snow,
            MapData.Season.Spring or MapData.Season.Autumn => eSurfaceMaterial.Dirt,
            _ => eSurfaceMaterial.Default
        };
        BeginEvents();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Vehicle.OnVehicleDestroyed, EndEvents);
        if (Water is not { } water)
            return;

        Listen(water.IsInWater, (_, _) => RefreshMaterial());
        Listen(water.IsDrowning, (_, _) => RefreshMaterial());
    }

    public void Update(float dt)
    {
        if (Config.controller is not { vehicleOutput: { } output, vehicleInput: { } input })
            return;

        if (_isLocalPlayer && _inZoomState != (Vehicle.vehicleComponents.playerCamera?.inZoomState ?? false))
        {
            _inZoomState = !_inZoomState;
            RefreshVolumes();
        }

        // In water a tank's engine turns the propellers, and its tracks rest.
        float rpm = (Sounds.isGround ? Vehicle.vehicleComponents.vehicleController?.vehicleOutput ?? output : output).rpmPercentage;
        _engineRunningInstance.SetParameter(SndxParameterConst.RPM, rpm);
        _engineRunningInteriorInstance.SetParameter(SndxParameterConst.RPM, rpm);
        Drive(_trackInstance, output, input);
        Drive(_surfaceInstance, output, input);
    }

    /// <summary>Updates whether the engine is broken, and so silent.</summary>
    public void QuarterTick(float interval)
    {
        if (_isBroken == VehicleModuleUtil.IsModuleXAllDestroyed(VehicleModuleUtil.GetModules(Vehicle), EInternalModuleType.Engine))
            return;

        _isBroken = !_isBroken;
        RefreshVolumes();
    }

    public void OnControllerChanging() { }

    /// <summary>Changes the sounds if the local player takes over the vehicle or leaves it: his vehicle has a set of its own.</summary>
    public void OnControllerChanged()
    {
        if (Vehicle.IsLocalPlayer() == _isLocalPlayer)
            return;

        EndEvents();
        _isLocalPlayer = !_isLocalPlayer;
        _inZoomState = false;
        BeginEvents();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        EndEvents();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isLocalPlayer = _inZoomState = _isBroken = false;
        _activeEngineType = EEngineType.Ground;
        _defaultSurfaceMaterial = eSurfaceMaterial.Default;
    }

    private static void Drive(SoundInstance sound, VehicleOutput output, VehicleInput input)
    {
        sound.SetParameter(SndxParameterConst.TURN, input.steerG);
        sound.SetParameter(SndxParameterConst.SPEED, output.speedPercentage);
    }

    private void BeginEvents()
    {
        // Vehicles on show have their engines off.
        if (!Vehicle.IsOnShow)
            AsyncLoadEvents(_life.Begin()).Forget("The sounds of a drive");
    }

    private void EndEvents()
    {
        _life.End();
        Stop(ref _engineStartInstance);
        Stop(ref _engineRunningInstance);
        Stop(ref _engineRunningInteriorInstance);
        Stop(ref _trackInstance);
        Stop(ref _surfaceInstance);

        static void Stop(ref SoundInstance sound)
        {
            if (SndxManager.IsValid)
                SndxManager.Instance.StopReleaseEvent(sound, isImmediate: true);
            sound = default;
        }
    }

    private async Task AsyncLoadEvents(CancellationToken token)
    {
        _trackInstance = await Post(_isLocalPlayer ? Sounds.trackEvent : Sounds.trackAIEvent, token);
        if (_isLocalPlayer && Sounds.isGround)
        {
            _surfaceInstance = await Post(Sounds.surfaceEvent, token);
            RefreshVolumes();
            _engineStartInstance = (await SndxManager.Instance.AsyncPostEvent(Sounds.engineStartEvent, Place.Position, token)).Instance;
            await Frame.Delay(Sounds.engineRunDelay, token);
        }

        _engineRunningInstance = await Post(_isLocalPlayer ? Sounds.engineRunningEvent : Sounds.engineRunningAIEvent, token);
        if (_isLocalPlayer)
            _engineRunningInteriorInstance = await Post(Sounds.engineRunningInteriorEvent, token);
        RefreshVolumes();
        RefreshMaterial();
    }

    private Transform Place => Vehicle.referenceManager?.EngineSound?.Transform ?? transform!;

    /// <summary>
    /// Starts a loop at volume 0; the volumes are set for all loops together. Cancelled if the sounds are stopped
    /// meanwhile: by then this module may have others.
    /// </summary>
    private async Task<SoundInstance> Post(SoundEventRef sound, CancellationToken token)
    {
        SoundInstance instance = (await SndxManager.Instance.AsyncWarmupEvent(sound, Place.Position, token)).Instance;
        token.ThrowIfCancellationRequested();
        instance.SetVolume(0);
        instance.Follow(Place);
        instance.Start();
        return instance;
    }

    private void RefreshVolumes()
    {
        // A tank has one engine for land and water, so it keeps running; only ships fall silent ashore.
        bool isRunning = !_isBroken && (IsActive || Sounds.isGround);
        _engineRunningInstance.SetVolume(isRunning && !_inZoomState ? 1 : 0);
        _engineRunningInteriorInstance.SetVolume(isRunning && _inZoomState ? 1 : 0);
        _trackInstance.SetVolume(!IsActive ? 0 : _isLocalPlayer ? 1 : TrackVolumeOfOthers);
        _surfaceInstance.SetVolume(IsActive ? 1 : 0);
    }

    private void RefreshMaterial()
    {
        if (!Sounds.isGround)
            return;

        eSurfaceMaterial material = Water switch
        {
            { } water when water.IsDrowning.Get() => eSurfaceMaterial.Drop,
            { } water when water.IsInWater.Get() => eSurfaceMaterial.Water,
            _ => _defaultSurfaceMaterial
        };
        _trackInstance.SetParameter(SndxParameterConst.MATERIAL, (float)material);
        _surfaceInstance.SetParameter(SndxParameterConst.MATERIAL, (float)material);
    }
}
