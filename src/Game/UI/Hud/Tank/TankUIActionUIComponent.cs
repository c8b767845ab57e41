namespace Vantrel.Core;

/// <summary>Pie menu of the rarer actions. It offers what the vehicle can do when the menu opens.</summary>
public sealed class TankUIActionUIComponent : TankUIComponent, IUpdatable
{
    private const int FontSize = 20;

    private readonly List<EVehicleAction> _actions = [];
    private readonly List<IPositiveSkill> _positiveSkills = [];
    private PieMenuJoystick _joystick = null!;

    private static GameControl.GroundActions Keys => InputActionManager.Instance.gameControl.Ground;

    /// <summary>Whether the vehicle has a boost. It takes the menu's key, as it is needed more often. The pointer can still open the menu.</summary>
    private bool HasBoost => VehicleComponents.vehicleController is LuaVehicleController { hasNitrogen: true };

    public override void OnActivate()
    {
        base.OnActivate();
        _joystick = new PieMenuJoystick(view.action, Keys.Action, view.actionJoystick);
        ShowKey(view.actionShortKey, HasBoost ? null : Keys.Action, "ActionButtonInfo");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.action.MenuBeginPickEvent += RefreshItems;
        view.action.MenuPickEvent += OnMenuPicked;
        Listen(() => Keys.Action.GiveWayTo(Keys.Nitrogen, () => HasBoost), () => Keys.Action.StopGivingWayTo(Keys.Nitrogen));
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _joystick.Close();
    }

    public void Update(float dt) => _joystick.Tick();

    private void RefreshItems()
    {
        _actions.Clear();
        _actions.AddRange([EVehicleAction.Cancel, EVehicleAction.ToggleBinocular, EVehicleAction.ToggleReloadState]);
        AddVehicleActions(vehicleInitSystem.Entity!);

        _positiveSkills.Clear();
        _positiveSkills.AddRange(TankUISkillComponent.SkillsOf(vehicleInitSystem).Where(static skill => !skill.IsInCd()));
        IEnumerable<string> texts = _actions.Select(static action => LocalizationManager.Get(action.ToString()))
            .Concat(_positiveSkills.Select(static skill => skill.GetSkillDisplayName()));
        view.action.RefreshMenu([.. texts.Select(static text => new PieMenuItem { Text = text })], FontSize);
    }

    private void AddVehicleActions(GameEntity vehicle)
    {
        Offer(EVehicleAction.ToggleModuleXRay, GameDataManager.IsModuleMode);
        Offer(EVehicleAction.ToggleStabilizer, VehicleComponents.turretControllerList.Any(static turret => turret.turretParams.isVerticalStabilizer));
        Offer(EVehicleAction.ToggleZoomPointType, controller?.IsZoomPointAtFirePointAsDefault() == false);
        Offer(EVehicleAction.ToggleCommanderPose, vehicle.Get<VehicleCrewAttachment>() is { } crew && crew.IsCharacterVisible() && crew.crewPose.Get() != ECrewPose.None);
        Offer(EVehicleAction.ToggleHatch, vehicle.Get<VehicleHatchManagementAttachment>() is { HasAnyHatch: true, isTransitingHatch: false });
        Offer(EVehicleAction.ToggleAutoSupplyRack, vehicleInitSystem.VehicleBuffContainer!.GetBuff<VehicleAutoCheckSupplyRackBuff>() is not null);
        Offer(EVehicleAction.ToggleInterior, vehicle.Get<VehicleInteriorManagementAttachment>() is { HasAnyInterior: true });
        if (vehicle.Get<VehicleLightManagementAttachment>() is not { } lights)
            return;

        Offer(EVehicleAction.ToggleBeam, lights.HasLightType(EVehicleLightType.LowBeam) || lights.HasLightType(EVehicleLightType.HighBeam));
        Offer(EVehicleAction.ToggleLeftBlink, lights.HasLightType(EVehicleLightType.LeftBlinker));
        Offer(EVehicleAction.ToggleRightBlink, lights.HasLightType(EVehicleLightType.RightBlinker));
    }

    private void Offer(EVehicleAction action, bool isPossible)
    {
        if (isPossible)
            _actions.Add(action);
    }

    private void OnMenuPicked(int index)
    {
        if (index >= _actions.Count)
        {
            _positiveSkills[index - _actions.Count].TryReleaseSkill();
            return;
        }

        VtrEventManager.DispatchEvent(new ClientVehicleActionClickEvent { VehicleAction = _actions[index] });
    }
}
