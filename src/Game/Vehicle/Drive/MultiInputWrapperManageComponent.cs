using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct MultiInputWrapperManageConfig
{
    public VehicleInitSystem? initSystem;
}

/// <summary>Holds the drives of a vehicle in the order in which they were built, and keeps exactly one of them at work.</summary>
public sealed partial class MultiInputWrapperManageComponent : GameComponent<MultiInputWrapperManageConfig>, IUpdatable, IQuarterTickable, IPawnControlledComponent
{
    private const int NoDrive = -1;

    /// <summary>Wheels carry a vehicle if this share of its weight rests on them.</summary>
    private const float MinLoadFraction = 0.1f;

    private readonly List<BaseVehicleInputWrapper> _inputWrappers = [];
    private int _activeIndex = NoDrive;
    private bool _isLocalPlayer;

    public override int UpdateOrder => ComponentOrder.Input;
    public VehicleInitSystem? baseInitSystem => Config.initSystem;

    /// <summary>The one at work; null before <see cref="PostInit"/>, and for a vehicle without a drive.</summary>
    public BaseVehicleInputWrapper? inputWrapper => _activeIndex == NoDrive ? null : _inputWrappers[_activeIndex];
    public IVehicleController? vehicleController => inputWrapper?.controller;
    public PropValue<bool> isShipControllerActive { get; } = new();
    public int gearState => inputWrapper?.gearState ?? 0;

    /// <summary>Which of the vehicle's engines is heard.</summary>
    public EEngineType engineType => isShipControllerActive.Get() ? EEngineType.Naval : EEngineType.Ground;

    public void AddMapping(BaseVehicleInputWrapper wrapper) => _inputWrappers.Add(wrapper);

    /// <summary>All drives are there: starts them, the first one at work.</summary>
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

    /// <summary>Takes over who drives. The hand brake is the local player's alone.</summary>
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

    /// <summary>Puts the first drive that is a <typeparamref name="T"/> to work, if there is one.</summary>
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
        // Bots write into the drive's input themselves.
        if (!_isLocalPlayer)
            return;

        if (LocalPlayerController.IsLookingAway)
            inputWrapper?.ReleaseControls();
        else if (InputActionManager.IsTouchScreen())
            inputWrapper?.HandleTouchInputs(mobileSteerG, mobileAccelG);
        else
            inputWrapper?.HandleUserInputs();
    }

    /// <summary>A vehicle that swims starts its propellers once it floats free, and its tracks as soon as one wheel touches ground.</summary>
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

    /// <summary>Whether wheels carry it. One that only touches the bottom while it floats has no grip.</summary>
    public bool IsAnyGrounded()
    {
        float load = 0;
        foreach (WheelCollider wheel in baseInitSystem!.vehicleComponents.trackController?.allWheelColliders ?? [])
            load += wheel.GetGroundHit(out WheelHit hit) ? hit.Force : 0;
        return load > MinLoadFraction * (baseInitSystem.GetRigidbody()!.Mass * Physics.Gravity.Length());
    }

    public bool IsAnyCustomPointDrown() => baseInitSystem!.referenceManager!.autoEnterShipControllerPoints.Exists(IsUnderSea);
    public bool IsAllCustomPointDrown() => baseInitSystem!.referenceManager!.autoEnterShipControllerPoints.TrueForAll(IsUnderSea);

    /// <summary>Whoever leaves lets go of everything: a bot would never release the jets, and the cruise would wait for the player's return.</summary>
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
