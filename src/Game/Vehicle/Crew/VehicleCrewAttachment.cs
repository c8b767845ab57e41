/*
 * Loads the commander's character into the default hatch of a vehicle, animates it, and opens or
 * closes the lid to match. OnActivate reads the crew data and the neighbouring attachments, then
 * RefreshCharacter starts an asynchronous load; a change of commander, settings or vehicle
 * attachments can start it again. AsyncRefreshCharacter does the loading, and its result tells
 * RefreshCharacterAndHatch what to do with the hatch. A load can be cancelled while it waits, so
 * it checks its token after each await before it goes on. Leave ends the load and clears the
 * character when the vehicle is destroyed or the component is deactivated.
 */
namespace Vantrel.Core;

public enum ECrewPose { None = 0, Standing = 1, Sitting = 2, SittingClose = 3 }

/// <summary>Places the commander's character in the first hatch of a vehicle. If there is no character, closes the hatches.</summary>
public sealed class VehicleCrewAttachment : GameComponent<VehicleAttachmentConfig>
{
    /// <summary>In metres, for models without eye bones.</summary>
    private const float EyesAboveHead = 0.2f;

    private readonly Lifetime _load = new();
    private CrewData? _crewData;
    private CharacterMonoComponent? _character;
    private HatchCharacterAnimationController? _animController;
    private VehicleHatchAttachment? _attachedHatch;
    private VehicleHatchManagementAttachment? _hatchManagement;
    private VehicleExteriorManagementAttachment? _exteriorManagement;
    private bool _isHatchConcealed;

    /// <summary>
    /// Loaded opens the hatch and NoCharacter closes it. Pending leaves it alone, since the load
    /// was cancelled or the vehicle has no usable hatch at the moment.
    /// </summary>
    public enum CharacterRefreshResult { Loaded = 0, NoCharacter = 1, Pending = 2 }

    public PropValue<ECrewPose> crewPose { get; } = new(ECrewPose.None);

    /// <summary>The character in the hatch, if there is one.</summary>
    public CharacterMonoComponent? Character => _character.Exists() && _character.isInitialized ? _character : null;

    private VehicleInitSystem Vehicle => Config.Vehicle!;

    /// <summary>Whether the character is in a hatch that neither moves nor hides him.</summary>
    public bool IsCharacterVisible() =>
        _hatchManagement is { isTransitingHatch: false } && _attachedHatch?.Component?.IsHatchOpenedOrSemiOpen() != false && Character is not null;

    public bool TryGetPelvisPosition(out Vector3 position)
    {
        Transform? hips = Character?.GetHumanoidBone(HumanBone.Hips);
        position = hips?.Position ?? default;
        return hips is not null;
    }

    public bool TryGetEyePosition(out Vector3 position)
    {
        // A missing bone gives null, which carries through the sum and the division, so one
        // missing eye is enough to fall back to the head bone. Eyes at heights 1.60 and 1.62 give
        // 1.61; a head bone at 1.50 without eyes gives 1.70.
        Vector3? eyes = (Character?.GetHumanoidBone(HumanBone.LeftEye)?.Position + Character?.GetHumanoidBone(HumanBone.RightEye)?.Position) / 2 ??
            Character?.GetHumanoidBone(HumanBone.Head)?.Position + Vector3.UnitY * EyesAboveHead;
        position = eyes ?? default;
        return eyes is not null;
    }

    /// <summary>
    /// None and SittingClose pass through unchanged, so a toggle does not make a commander stand up
    /// who was seated below a closed lid.
    /// </summary>
    public void ToggleCrewPose() => crewPose.Set(crewPose.Get() switch
    {
        ECrewPose.Standing => ECrewPose.Sitting,
        ECrewPose.Sitting => ECrewPose.Standing,
        var other => other
    });

    public void SetHatchConcealed(bool isConcealed)
    {
        // Stored even if there is nothing to hide yet: a load in progress applies the flag when it
        // finishes.
        _isHatchConcealed = isConcealed;
        RefreshCharacterVisible();
    }

    /// <summary>Adds the buffs and skills of the commander.</summary>
    public void AddCrewBuff()
    {
        // Needs only the crew data and a buff container, so the buffs do not depend on a loaded
        // character.
        if (_crewData is null || Vehicle.GetBuffContainer() is not { } buffs)
            return;

        foreach (SerializableBuffCasterRef reference in _crewData.GetBuffRefs())
        {
            if (reference.TryGetInstance(out SerializableBuffCaster? buff))
                buffs.AddBuff(buff);
        }

        foreach (CrewSkillBuffRef reference in _crewData.GetPickedSkillRefs())
        {
            if (reference.TryGetInstance(out CrewSkillBuff? skill))
                buffs.AddBuff(skill);
        }
    }

    public void RefreshCharacter() => RefreshCharacterAndHatch(_load.Begin()).Forget("Putting a commander into the hatch");

    public override void OnActivate()
    {
        base.OnActivate();
        _crewData = Vehicle.commanderCrewData.Get();
        _hatchManagement = Entity.Get<VehicleHatchManagementAttachment>();
        _exteriorManagement = Entity.Get<VehicleExteriorManagementAttachment>();
        // Runs synchronously up to the first unfinished await. Without a commander there is none,
        // so SetHatch(false) has already been called when the check below reads IsHatchOpened.
        RefreshCharacter();

        // Without a commander, the hatches must be closed from the start: set them at once, so that nobody sees them close.
        if (_hatchManagement is { IsHatchOpened: false })
            _hatchManagement.RefreshHatches();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Vehicle.commanderCrewData, HandleCommanderChanged);
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ApplySettings);
        Listen(Vehicle.OnVehicleDestroyed, Leave);
        Listen(Vehicle.vehicleComponents.OnAttachmentsChanged, HandleAttachmentsChanged);
        // OnActivate must have filled _exteriorManagement by now, or changes of its visibility are
        // not heard.
        Listen(_exteriorManagement?.isVisible, (_, _) => RefreshCharacterVisible());
    }

    public override void OnDeactivate()
    {
        Leave();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_crewData, _hatchManagement, _exteriorManagement) = (null, null, null);
        crewPose.Reset();
    }

    private async Task RefreshCharacterAndHatch(CancellationToken token)
    {
        CharacterRefreshResult result = await AsyncRefreshCharacter(token);
        // The token is checked here too, so that a cancelled load does not move a lid that now
        // belongs to a later one.
        if (result != CharacterRefreshResult.Pending && !token.IsCancellationRequested)
            _hatchManagement?.SetHatch(result == CharacterRefreshResult.Loaded);
    }

    private async Task<CharacterRefreshResult> AsyncRefreshCharacter(CancellationToken token)
    {
        CharacterManager characters = CharacterManager.Instance;
        if (_crewData is null || !_crewData.TryGetVrmCharacterGuid(out string guid) || !characters.TryGetCharacter(guid, out BaseCharacterData? data))
        {
            TryClearCharacter();
            return CharacterRefreshResult.NoCharacter;
        }

        // The same character stays in place, without a reload or a new pose.
        if (Character?.characterData?.guid == guid)
            return CharacterRefreshResult.Loaded;

        // Clears before the checks below, so a Pending result leaves the hatch empty but its lid
        // where it was.
        TryClearCharacter();
        if (Vehicle.IsDestroyed || _hatchManagement is null || !_hatchManagement.TryGetDefaultHatch(out VehicleHatchAttachment? hatch) || hatch.hatchTransform is null)
            return CharacterRefreshResult.Pending;

        _attachedHatch = hatch;
        CharacterMonoComponent? character = await characters.AsyncLoadCharacter(data, token, hatch.hatchTransform, enableSpringBone: true);
        // The character is not yet in _character, so TryClearCharacter could not find it and it
        // must be recycled here. The fields stay untouched, as a later load may have set them.
        if (token.IsCancellationRequested)
        {
            characters.RecycleCharacter(character);
            return CharacterRefreshResult.Pending;
        }

        if (character is null)
            return CharacterRefreshResult.NoCharacter;

        // Hide the character until he is animated.
        _character = character;
        character.Object.Active = false;

        // Below a closed lid, the character sits. He rises when it has opened.
        crewPose.Set(hatch.Component?.IsHatchOpenedOrSemiOpen() == false ? ECrewPose.SittingClose : ECrewPose.Standing);
        HatchCharacterAnimationController controller = RecycleClassManager.Get<HatchCharacterAnimationController>();
        controller.Init(new HatchCharacterAnimationControllerConfig(this, hatch, character));
        await character.AsyncRegisterController(controller);
        // The controller is not a child yet, so RemoveChildren would miss it and it goes back to
        // the pool here. The character is already in _character, which leaves it to
        // TryClearCharacter.
        if (token.IsCancellationRequested)
        {
            RecycleClassManager.Return(controller);
            return CharacterRefreshResult.Pending;
        }

        // Must be set before the refresh below, which does nothing without a controller and would
        // leave the character hidden.
        _animController = AddChild(controller);
        RefreshCharacterVisible();
        if (Vehicle.IsLocalPlayer() || BaseInitSystem.IsGarage(Vehicle.InstanceNetType))
            characters.PinTemplate(data.guid);
        return CharacterRefreshResult.Loaded;
    }

    /// <summary>Removes the character, or cancels its loading.</summary>
    private void Leave()
    {
        // Ends the load before clearing, so that a load still waiting cannot put a character into
        // the emptied hatch.
        _load.End();
        TryClearCharacter();
    }

    /// <summary>
    /// Removes the controller before the character it animates is recycled. Concealment is reset as
    /// well, so the next character does not inherit it.
    /// </summary>
    private void TryClearCharacter()
    {
        // An entity that is being destroyed removes all its components itself.
        if (Entity.State != EntityState.Destroyed)
            RemoveChildren();
        if (CharacterManager.IsValid)
            CharacterManager.Instance.RecycleCharacter(_character);
        (_character, _animController, _attachedHatch, _isHatchConcealed) = (null, null, null, false);
    }

    private void RefreshCharacterVisible()
    {
        if (_animController is null || !_character.Exists())
            return;

        // Without an exterior attachment the comparison is null != false, which is true, so the
        // character counts as visible.
        bool isVisible = !_isHatchConcealed && _exteriorManagement?.isVisible.Get() != false;
        _character.Object.Active = isVisible;
        _animController.SetEnabled(isVisible);
    }

    private void HandleCommanderChanged(CrewData? before, CrewData? commander)
    {
        _crewData = commander;
        RefreshCharacter();
    }

    /// <summary>Adds or removes the character after a change of settings. Otherwise, a hatch that the player has closed stays closed.</summary>
    private void ApplySettings()
    {
        // Compares whether a character is there with whether one is wanted. If one is loaded but
        // the crew data no longer gives a guid, true != false starts a refresh, which removes him
        // and closes the hatch.
        if ((_character is not null) != (_crewData?.TryGetVrmCharacterGuid(out _) == true))
            RefreshCharacter();
    }

    private void HandleAttachmentsChanged()
    {
        // Without this, AsyncRefreshCharacter would find the same guid and keep the character on
        // the hatch he was attached to before the change.
        Leave();
        RefreshCharacter();
    }
}
