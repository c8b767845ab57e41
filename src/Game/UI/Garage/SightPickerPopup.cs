/*
 * Clones a popup template into a host panel and lists the default sight and the user sights next
 * to a live preview. A click on an item saves its GUID under the vehicle's choice key, redraws the
 * selection and the preview, and then calls the caller's callback. The sliders change only the
 * preview. The gun's own sight comes from an asynchronous load, so the preview may be set up a
 * second time. When the root leaves the visual tree, the preview camera is destroyed, and its
 * existence is what tells whether the popup is open.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Popup for choosing a vehicle's gun sight, with a preview. Opens over the current screen.</summary>
public sealed class SightPickerPopup
{
    private const float SightPreviewFov = 12, SightPreviewVelocity = 900, SightPreviewGravity = 9.8f;

    private readonly Control _root;
    private readonly string _choiceKey;
    private readonly Action? _onChanged;
    private readonly UserSightElement _preview = new();
    private readonly SliderField _velocity;

    /// <summary>Never renders: the sight uses it to project angles to the screen.</summary>
    private readonly Camera _camera = Scene.Create("SightPreviewCamera").Add<Camera>(static camera => camera.Enabled = false);

    /// <summary>The gun's own sight, if it has one.</summary>
    private UserSightData? _gunSight;

    private SightPickerPopup(Panel host, VehicleInfo vehicle, Action? onChanged)
    {
        (_choiceKey, _onChanged) = (vehicle.GetChoiceKey(), onChanged);
        _root = UDocUIUtil.SharedTemplate("tpl-sight-picker").CloneInto(host);
        // Cleanup hangs on the detachment and not on Close, so it also runs when the host is
        // removed with the popup inside it.
        _root.DetachedFromVisualTree += (_, _) => Release();
        _root.PointerPressed += (_, e) =>
        {
            // Presses on child controls bubble up to this handler with the child as their source.
            // Only a press on the root itself closes the popup.
            if (e.Source == _root)
                Close();
        };
        _root.Part<Button>("sight-picker-close").Click += (_, _) => Close();

        // A sight covers a whole screen. The preview shows its centre.
        Panel screen = _root.Part<Panel>("sight-preview-container");
        // Gives the preview the camera's aspect ratio: at a height of 300 and a camera of 1920 by
        // 1080, the width is 300 * 1920 / 1080 = 533. The template must set Height explicitly, as
        // it is NaN in Avalonia otherwise.
        screen.Width = screen.Height * _camera.PixelSize.X / _camera.PixelSize.Y;
        screen.Children.Add(_preview);

        _velocity = _root.Part<SliderField>("sight-velocity-slider");
        BindSlider(_velocity, "sight-velocity-value", SightPreviewVelocity, static speed => ShellTexts.WithUnit(MathF.Round(speed), "m/s"));
        // The assignment inside the string sets the camera's field of view and also yields the
        // number for the label, so formatting the label is what zooms the preview.
        BindSlider(_root.Part<SliderField>("sight-fov-slider"), "sight-fov-value", SightPreviewFov, degrees => $"{_camera.FieldOfView = degrees:F0}°");

        AddItem("", LocalizationManager.Get("Default"));
        foreach (UserSightData sight in UserSightDataManager.Instance.UserSightDataList)
            AddItem(sight.GetGuid(), sight.GetDisplayName());
        // Draws at once, while the gun's sight is still null. FindGunSightAsync refreshes again if
        // it finds one.
        Refresh();
        FindGunSightAsync(vehicle).Forget("The sight of a gun");
    }

    public bool IsOpen => _camera.Exists();

    /// <param name="host">Parent, which the popup covers. The popup is removed with it.</param>
    /// <param name="onChanged">Called after each choice, which is already saved.</param>
    public static SightPickerPopup Show(Panel host, VehicleInfo vehicle, Action? onChanged = null) => new(host, vehicle, onChanged);

    /// <summary>Name of the sight that the player has chosen for a vehicle.</summary>
    public static string NameOfChoice(VehicleInfo vehicle) =>
        UserSightDataManager.Instance.GetSightDataFromVehicle(vehicle.GetChoiceKey())?.GetDisplayName() ?? LocalizationManager.Get("Default");

    /// <summary>
    /// Only detaches the root, which in turn triggers Release. A second call finds no parent and
    /// does nothing.
    /// </summary>
    public void Close() => (_root.Parent as Panel)?.Children.Remove(_root);

    private void Release()
    {
        if (_camera.Exists())
            _camera.Object.Destroy();
    }

    /// <param name="take">Called with each value; returns the label's text.</param>
    private void BindSlider(SliderField slider, string label, float first, Func<float, string> take)
    {
        // The handler is attached further down, so the first value reaches the label through the
        // direct call of take. The preview gets its first ballistic values from Refresh, after its
        // sight has been set.
        slider.SetQuietly(first);
        _root.Part<TextBlock>(label).Text = take(first);
        slider.Changed += value =>
        {
            _root.Part<TextBlock>(label).Text = take(value);
            ApplyBallistics();
        };
    }

    private void AddItem(string guid, string name)
    {
        Control item = UDocUIUtil.SharedTemplate("tpl-sight-popup-item").CloneInto(_root.Part<Panel>("sight-picker-list"));
        item.Tag = guid;
        item.Part<TextBlock>("sight-item-label").Text = name;
        UDocUIUtil.OnClick(item, () =>
        {
            // Must come before Refresh, which reads the chosen GUID back from the manager.
            CommonDataManager.Instance.SetSightOverride(_choiceKey, guid);
            Refresh();
            _onChanged?.Invoke();
        });
    }

    private async Task FindGunSightAsync(VehicleInfo vehicle)
    {
        List<(string Key, TankFireParameter Gun)> guns = await AmmunitionUtil.LoadTankFireParams(vehicle);
        // On an empty list FirstOrDefault gives a tuple whose Gun is null, so a vehicle without
        // guns leaves the sight null.
        _gunSight = guns.FirstOrDefault().Gun?.customSightData;
        // The popup may have been closed during the load, and Refresh needs the camera that
        // Release destroys.
        if (_gunSight is not null && IsOpen)
            Refresh();
    }

    private void Refresh()
    {
        string chosen = CommonDataManager.Instance.GetSightOverrideGuid(_choiceKey);
        foreach (Control item in _root.Part<Panel>("sight-picker-list").Children)
            item.Classes.Set("g-selected", chosen.Equals(item.Tag));

        UserSightData sight = UserSightDataManager.Instance.ResolveEffectiveSight(_choiceKey, _gunSight);
        _preview.Setup(sight, _camera);
        ApplyBallistics();
        _root.Part<TextBlock>("sight-preview-name").Text = sight.GetDisplayName();
    }

    private void ApplyBallistics() => _preview.SetBallisticParams((float)_velocity.Value, SightPreviewGravity, fireAngle: 0, drag: 0);
}
