using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct MultiInputWrapperManageConfig
{
    public VehicleInitSystem? initSystem;
}

/// <summary>Manages the drives of a vehicle, in the order in which they were built, and keeps one of them active.</summary>
public sealed partial class MultiInputWrapperManageComponent : GameComponent<MultiInputWrapperManageConfig>, IUpdatable, IQuarterTickable, IPawnControlledComponent
{
    private const int NoDrive = -1;

    /// <summary>Wheels carry a vehicle if more than this fraction of its weight rests on them.</summary>
    private const float MinLoadFraction = 0.1f;

    private readonly List<BaseVehicleInputWrapper> _inputWrappers = [];
    private int _activeIndex = NoDrive;
    private bool _isLocalPlayer;

    public override int UpdateOrder => ComponentOrder.Input;
    public VehicleInitSystem? baseInitSystem => Config.initSystem;

    /// <summary>The wrapper of the active drive; null before <see cref="PostInit"/>, and for a vehicle without a drive.</summary>
    public BaseVehicleInputWrapper? inputWrapper => _activeIndex == NoDrive ? null : _inputWrappers[_activeIndex];
    public IVehicleController? vehicleController => inputWrapper?.controller;
    public PropValue<bool> isShipControllerActive { get; } = new();
    public int gearState => inputWrapper?.gearState ?? 0;

    /// <summary>The engine whose sound is played.</summary>
    public EEngineType engineType => isShipControllerActive.Get() ? EEngineType.Naval : EEngineType.Ground;

    public void AddMapping(BaseVehicleInputWrapper wrapper) => _inputWrappers.Add(wrapper);

    /// <summary>Starts all drives once they are added, and activates the first one.</summary>
    public void PostInit()
    {
        Refresh();
        foreach (BaseVehicleInputWrapper wrapper in _inputWrappers)
        {
            wrapper.controller.vehicleInput = new VehicleInput { canControl = true };
            wrapper.controller.vehicleOutput = new VehicleOutput();
            wrapper.controller.vehicleState = new VehicleState
            {
                isEngineRunning = true,
                rigid = baseInitSystem!.vehicleComponents.rigidbody
            };
            wrapper.Initialize();
        }

        ActivateController(0);
    }

    /// <summary>Updates whether the local player drives the vehicle: only then are the player's controls read.</summary>
    public void Refresh()
    {
        _isLocalPlayer = baseInitSystem!.IsLocalPlayer();
        foreach (BaseVehicleInputWrapper wrapper in _inputWrappers)
            wrapper.isLocalPlayer = _isLocalPlayer;
    }

    public void ActivateController(int index)
    {
        if (_inputWrappers.Count == 0 || index == _activeIndex)
            return;

        if (inputWrapper is { } before)
        {
            before.controller.isControllerActive = false;
            before.ResetInput();
            before.EndCruise();
            GameLog.Info(LogModule.Vehicle, $"Activate Input Mapping changed from {_activeIndex} to {index}");
        }

        _activeIndex = Math.Clamp(index, 0, _inputWrappers.Count - 1);
        vehicleController!.isControllerActive = true;
        isShipControllerActive.Set(vehicleController is ShipController);
        foreach (EngineSndxSoundModule noise in baseInitSystem!.vehicleComponents.engineSndxSoundModules)
            noise.SetActiveType(engineType);
    }

    /// <summary>Activates the first drive that is a <typeparamref name="T"/>, if there is one.</summary>
    public void ActivateController<T>() where T : class
    {
        int index = _inputWrappers.FindIndex(static wrapper => wrapper.controller is T);
        if (index >= 0)
            ActivateController(index);
    }

    /// <summary>The first drive that is a <typeparamref name="T"/>, or null.</summary>
    public T? GetController<T>() where T : class
    {
        foreach (BaseVehicleInputWrapper wrapper in _inputWrappers)
        {
            if (wrapper.controller is T found)
                return found;
        }

        return null;
    }

    public IReadOnlyList<BaseVehicleInputWrapper> GetInputWrappers() => _inputWrappers;

    public void Update(float dt)
    {
        // Bots write to the drive's input directly.
        if (!_isLocalPlayer)
            return;

        if (LocalPlayerController.IsLookingAway)
            inputWrapper?.ReleaseControls();
        else if (InputActionManager.IsTouchScreen())
            inputWrapper?.HandleTouchInputs(mobileSteerG, mobileAccelG);
        else
            inputWrapper?.HandleUserInputs();
    }

    /// <summary>If the vehicle's data allows it, switches to propellers once it floats free, and to tracks as soon as wheels carry it.</summary>
    public void QuarterTick(float interval)
    {
        EAutoSwitchShipControllerType rule = baseInitSystem!.vehicleTextData!.ShipControllerParameter.autoSwitchShipControllerType;
        if (_activeIndex == NoDrive || rule == EAutoSwitchShipControllerType.None)
            return;

        bool isGrounded = IsAnyGrounded();
        if (isGrounded && isShipControllerActive.Get())
            ActivateController<TrackController>();
        else if (!isGrounded && !isShipControllerActive.Get() && IsDeepEnough(rule))
            ActivateController<ShipController>();
    }

    /// <summary>Whether wheels carry the vehicle. One that only touches the bottom while it floats has no grip.</summary>
    public bool IsAnyGrounded()
    {
        float load = 0;
        foreach (WheelCollider wheel in baseInitSystem!.vehicleComponents.trackController?.allWheelColliders ?? [])
            load += wheel.GetGroundHit(out WheelHit hit) ? hit.Force : 0;
        return load > MinLoadFraction * (baseInitSystem.GetRigidbody()!.Mass * Physics.Gravity.Length());
    }

    public bool IsAnyCustomPointDrown() => baseInitSystem!.referenceManager!.autoEnterShipControllerPoints.Exists(IsUnderSea);
    public bool IsAllCustomPointDrown() => baseInitSystem!.referenceManager!.autoEnterShipControllerPoints.TrueForAll(IsUnderSea);

    /// <summary>Releases all controls: a bot would never release the jets, and the cruise control would wait for the player's return.</summary>
    public void OnControllerChanging()
    {
        mobileSteerG = mobileAccelG = 0;
        foreach (BaseVehicleInputWrapper wrapper in _inputWrappers)
        {
            wrapper.EndCruise();
            wrapper.ReleaseControls();
        }
    }

    public void OnControllerChanged() => Refresh();

    public override void OnRecycled()
    {
        base.OnRecycled();
        _inputWrappers.Clear();
        _activeIndex = NoDrive;
        _isLocalPlayer = false;
        isShipControllerActive.Reset();
        mobileSteerG = mobileAccelG = 0;
    }

    private bool IsDeepEnough(EAutoSwitchShipControllerType rule) => rule switch
    {
        EAutoSwitchShipControllerType.WhenAllCustomPointDrown => IsAllCustomPointDrown(),
        EAutoSwitchShipControllerType.WhenAnyCustomPointDrown => IsAnyCustomPointDrown(),
        EAutoSwitchShipControllerType.WhenCenterOfGravityDrown => baseInitSystem!.referenceManager!.CenterOfGravity is { } center && IsUnderSea(center),
        _ => false
    };

    private static bool IsUnderSea(SceneObject point) => OceanManager.Instance.IsUnderSea(point.Transform.Position);
}
