/*
 * Opens a shared settings form and fills it with camera options for the current vehicle, one
 * general camera switch and a list of buffs. A click asks for the form, Open receives it and
 * BuildOptions fills it. The camera options write to the vehicle's own configuration, then notify
 * the camera through SettingCallbacks and save. Parts that change while the form is open are
 * regions, which are rebuilt by name. CloseSetting ends all this, on exit or when the component is
 * deactivated.
 */
namespace Vantrel.Core;

/// <summary>Form for fitting the camera to the current vehicle during the battle. Also lists the vehicle's buffs.</summary>
public sealed class TankUIInBattleConfigComponent : TankUIComponent
{
    private const string BuffRegion = "buffs";

    /// <summary>Null until the form opens.</summary>
    private BattleConfigCtrl? _configCtrl;

    /// <summary>Whether the player has asked for the form, which may open some frames after the click.</summary>
    private bool _isFormWanted;

    private static SettingCallback Callbacks => CommonDataManager.SettingCallbacks;

    public override void AddListeners()
    {
        base.AddListeners();
        OnClick(view.inBattleConfig, ShowInBattleConfigClicked);
        BuffEvent changes = vehicleInitSystem.VehicleBuffContainer!.OnBuffChanged;
        // Rebuilds the buff list alone, so a buff that starts or ends does not disturb a camera
        // slider. Does nothing while no form is open.
        Listen(changes, _ => _configCtrl?.InvalidateRegion(BuffRegion));
    }

    public override void OnDeactivate()
    {
        CloseSetting();
        base.OnDeactivate();
    }

    private void ShowInBattleConfigClicked()
    {
        // Set before the request, so that CloseSetting also removes a form that was asked for but
        // has not arrived in Open yet.
        _isFormWanted = true;
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, Open);
    }

    private void Open(BattleConfigCtrl form)
    {
        // Must come before BuildOptions, because AddOverride takes the form from this field.
        _configCtrl = form;
        form.SetTitle("InBattleConfig");
        form.SetConfirmVisible(false);
        form.OnExitClicked = CloseSetting;
        // Clears the options of an earlier opening, which would otherwise stand above the new
        // ones.
        form.ClearOptions();
        BuildOptions(form);
    }

    private void CloseSetting()
    {
        // Leaves the shared form alone if this component did not ask for it. This also makes a
        // second call harmless, such as a deactivation after the player has closed the form.
        if (!_isFormWanted)
            return;

        (_configCtrl, _isFormWanted) = (null, false);
        // The manager may already be gone when the HUD is deactivated, for example during
        // shutdown.
        if (UDocUIManager.IsValid)
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
    }

    private void BuildOptions(BattleConfigCtrl form)
    {
        // The callbacks below keep this object, so their changes go straight to the entry of the
        // vehicle for which the form was built.
        CommonData.CameraConfigure own = GetCameraConfig();
        form.AddSection("Camera");
        form.AddButton("VehicleData", "Visit", () =>
        {
            // The details replace this form, and close when the vehicle is lost.
            VehicleDataInfoUtil.ShowDetailedVehicleInfo(vehicleInitSystem);
            // Assigned again after the details are shown, so that leaving still runs CloseSetting
            // and resets the fields.
            form.OnExitClicked = CloseSetting;
        });
        AddOverride("CameraHeight", -5, 5, () => (own.isOverrideHeight, own.height), (isOn, value) =>
        {
            (own.isOverrideHeight, own.height) = (isOn, value);
            Callbacks.OnCameraHeightChanged?.Invoke();
        });
        AddOverride("CameraFov", 45, 75, () => (own.isOverrideFov, own.fov), (isOn, value) =>
        {
            (own.isOverrideFov, own.fov) = (isOn, value);
            Callbacks.OnCameraFovChanged?.Invoke();
        });
        AddOverride("CameraExtraDistance", 0, 30, () => (own.isOverrideExtraDistance, own.extraDistance), (isOn, value) =>
        {
            (own.isOverrideExtraDistance, own.extraDistance) = (isOn, value);
            Callbacks.OnCameraExtraDistanceChanged?.Invoke();
        });
        // Shares its callback with CameraExtraDistance, so a listener has to read both values.
        AddOverride("CameraNegativeExtraDistance", 0, 5, () => (own.isOverrideNegativeExtraDistance, own.negativeExtraDistance), (isOn, value) =>
        {
            (own.isOverrideNegativeExtraDistance, own.negativeExtraDistance) = (isOn, value);
            Callbacks.OnCameraExtraDistanceChanged?.Invoke();
        });
        form.AddButton("SaveCameraDistanceAsDefault", "Save", () =>
        {
            // Without a camera there is no distance to take over, so nothing is changed or saved.
            if (playerCamera is not { } camera)
                return;

            (own.isOverrideDefaultCameraDistance, own.defaultCameraDistance) = (EToggleOption.opened, camera.commonInput.distance);
            CommonDataManager.Instance.SaveStorage();
        });

        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        // Belongs to the general settings and not to the configuration of this vehicle, so it
        // holds for other vehicles too.
        form.AddToggle("IsVehicleBlockCamera", settings.isVehicleBlockCamera_v2.ToBool(), isOn =>
        {
            settings.isVehicleBlockCamera_v2 = isOn.ToOption();
            CommonDataManager.Instance.SaveStorage();
            Callbacks.OnVehicleBlockCameraChanged?.Invoke();
        });

        form.AddSection("Buff");
        form.BuildRegion(BuffRegion, () =>
        {
            IEnumerable<string> names = vehicleInitSystem.VehicleBuffContainer!.GetAllBuffs().Select(static buff => buff.GetBuffDisplayName());
            // Drops empty names and shows equal ones once: "Speed", "", "Speed" gives a single
            // row.
            foreach (string name in names.Where(static name => name.Length > 0).Distinct())
                form.AddText(name);
        });
    }

    /// <summary>Adds a switch, and a slider while that is on. Only the switch rebuilds the slider: a rebuild would end its drag.</summary>
    private void AddOverride(string label, float min, float max, Func<(EToggleOption IsOn, float Value)> read, Action<EToggleOption, float> write)
    {
        BattleConfigCtrl form = _configCtrl!;
        form.AddToggle($"IsOverride{label}", read().IsOn.ToBool(), isOn =>
        {
            // Keeps the number when the switch changes. With a stored field of view of 60,
            // switching off stores (off, 60) and removes the slider; switching on again brings it
            // back at 60.
            Store(isOn.ToOption(), read().Value);
            form.InvalidateRegion(label);
        });
        form.BuildRegion(label, () =>
        {
            // The slider exists just while the switch is on, so its changes can store "opened"
            // without reading the switch.
            if (read().IsOn.ToBool())
                form.AddSlider(label, read().Value, min, max, wholeNumbers: false, value => Store(EToggleOption.opened, value));
        });

        void Store(EToggleOption isOn, float value)
        {
            // Writes first, which also notifies the camera, and then saves, so the storage
            // receives the new value.
            write(isOn, value);
            CommonDataManager.Instance.SaveStorage();
        }
    }

    private CommonData.CameraConfigure GetCameraConfig()
    {
        string guid = vehicleInitSystem.VehicleInfo!.GetLoadGUID();
        List<CommonData.CameraConfigure> all = CommonDataManager.Instance.GetCameraConfigure();
        CommonData.CameraConfigure? own = all.Find(one => one.vehicleGuid == guid);
        // The first use for a vehicle adds an entry to the list, with the GUID by which the next
        // call finds it. Without the Add, later changes would go to an object that the list does
        // not hold.
        if (own is null)
            all.Add(own = new CommonData.CameraConfigure { vehicleGuid = guid });
        return own;
    }
}
