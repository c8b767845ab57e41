/*
 * Connects the sliders and buttons of a card to a free camera, post effects and weather. The
 * constructor finds the controls, but the lens and movement rows have no effect until SetCamera
 * has run. A SliderRow takes values in two ways: Set applies a value, while Show only displays one
 * that is already in force. Depth of field combines the slider's strength with _focusDistance,
 * which comes from a point on the screen. Between Attach and Detach, weather events redraw the
 * card.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Card for lens, look and weather of a free camera. Nothing is saved. Works on a clone of the shared template
/// "CameraTuneCard".
/// </summary>
public sealed partial class FreeCameraTuneControls : IDisposable
{
    public const float DefaultFov = 60;

    /// <summary>In metres.</summary>
    private const float MinFocusDistance = 0.3f, FocusMaxDistance = 2000;
    /// <summary>
    /// The layer constants are bit numbers and need the shift; EnvironmentMasks is combined as it
    /// is, because it is already a mask.
    /// </summary>
    private const int FocusMask = 1 << SceneLayers.DefaultLayer | 1 << SceneLayers.HitBoxLayer | 1 << SceneLayers.VehicleRig | 1 << SceneLayers.ArmyRig | SceneLayers.EnvironmentMasks;

    private readonly Control _card;
    private readonly FreeCameraPostFx _postFx = new();
    private readonly SliderRow _fov, _roll, _speed, _rotate, _bloom, _exposure, _saturation, _contrast, _dof, _time;
    private FreeCamera? _camera;
    private int _lutIndex;

    /// <summary>Distance of the point in focus, in metres; 0 until there is one.</summary>
    private float _focusDistance;

    public FreeCameraTuneControls(Control card)
    {
        _card = card;
        // Until SetCamera has run, _camera is null and the assignments in these four rows do
        // nothing.
        _fov = Row("fov", Degrees, value => _camera?.Camera.FieldOfView = value);
        _roll = Row("roll", Degrees, value => _camera?.roll = value);
        _speed = Row("speed", Times, value => _camera?.moveScale = value);
        _rotate = Row("rotate", Times, value => _camera?.rotateScale = value);
        _bloom = Row("bloom", Decimal1, _postFx.SetBloom);
        _exposure = Row("exposure", SignedDecimal1, _postFx.SetExposure);
        _saturation = Row("saturation", SignedInteger, _postFx.SetSaturation);
        _contrast = Row("contrast", SignedInteger, _postFx.SetContrast);
        _dof = Row("dof", DepthOfFieldText, OnStrengthChanged);
        _time = Row("time", TimeText, OnTimeChanged);

        OnClick("reset-button", Reset);
        OnClick("lut-prev-button", () => StepLut(-1));
        OnClick("lut-next-button", () => StepLut(1));
        foreach (EPage page in Enum.GetValues<EPage>())
            OnClick($"{NameOf(page)}-tab", () => ShowPage(page));
        // Must come after the rows: ShowPage below calls BindWeather, which writes to _time.
        HookWeather();
        ShowPage(EPage.Camera);
    }

    /// <summary>
    /// The lower-case names are part of the control names, so PostFx needs "camtune-postfx-tab" and
    /// "camtune-postfx-section" in the template. A new page needs both as well.
    /// </summary>
    private enum EPage { Camera = 0, PostFx = 1, Weather = 2 }

    public bool IsDepthOfFieldEngaged => _dof.Slider.Value > 0;

    public static string Degrees(float value) => Format($"{value:0}°");
    public static string Times(float value) => Format($"{value:0.0}x");
    public static string Decimal1(float value) => Format($"{value:0.0}");
    /// <summary>
    /// The three sections format positive, negative and zero values: "+0.5", "-0.5" and "0.0".
    /// </summary>
    public static string SignedDecimal1(float value) => Format($"{value:+0.0;-0.0;0.0}");
    public static string SignedInteger(float value) => Format($"{value:+0;-0;0}");

    public void SetCamera(FreeCamera camera)
    {
        _camera = camera;
        // Show, not Set, as these values come from the camera and need no writing back.
        _fov.Show(camera.Camera.FieldOfView);
        _roll.Show(camera.roll);
        _speed.Show(camera.moveScale);
        _rotate.Show(camera.rotateScale);
        _postFx.Preload();
        // If the effects are already engaged, the sliders keep the values that the player chose.
        if (!_postFx.IsEngaged)
            ShowSceneLook();
        BindWeather();
    }

    public void BindL10n()
    {
        // Only texts that can contain translated words need a refresh; the other rows show plain
        // numbers.
        _dof.Refresh();
        StepLut(0);
        BindWeather();
    }

    public void Attach() => VtrEventManager.AddListener<WeatherStateChangedEvent>(OnWeatherChanged);
    public void Detach() => VtrEventManager.RemoveListener<WeatherStateChangedEvent>(OnWeatherChanged);

    public void Dispose()
    {
        _weatherFx.Dispose();
        _postFx.Dispose();
        _camera = null;
    }

    /// <summary>Shows the row for depth of field. Call this on screens where the player can select the point in focus.</summary>
    public void EnableDepthOfField() => Find<Control>("dof-row").IsVisible = _postFx.IsSupported;

    /// <summary>Focuses on a point in pixels from the lower left. False if depth of field is off.</summary>
    public bool FocusAtScreenPoint(Vector2 point)
    {
        if (!IsDepthOfFieldEngaged || _camera is null)
            return false;

        Ray ray = _camera.Camera.ScreenRay(point);
        // A hit nearer than the minimum is moved out, so 0.1 m becomes 0.3 m. A ray that hits
        // nothing, such as one into the sky, focuses at the maximum distance.
        _focusDistance = Physics.Raycast(ray.Origin, ray.Direction, out RayHit hit, FocusMaxDistance, new QueryParameters { LayerMask = FocusMask, Triggers = TriggerMode.Ignore }) ? MathF.Max(hit.Distance, MinFocusDistance) : FocusMaxDistance;
        _postFx.SetDepthOfField(_focusDistance, _dof.Slider.Value);
        _dof.Refresh();
        return true;
    }

    /// <summary>
    /// The invariant culture keeps the decimal point the same in all languages.
    /// </summary>
    private static string Format(FormattableString text) => text.ToString(CultureInfo.InvariantCulture);
    private static string NameOf(EPage page) => page.ToString().ToLowerInvariant();

    private T Find<T>(string name) where T : Control => _card.Part<T>($"camtune-{name}");
    private void OnClick(string button, Action action) => Find<Button>(button).Click += (_, _) => action();

    private SliderRow Row(string key, Func<float, string> format, Action<float> apply)
    {
        var row = new SliderRow(Find<GameSlider>($"{key}-slider"), Find<TextBlock>($"{key}-value"), format, apply);
        // The player's moves go through Set as well, so they share one path with Reset.
        row.Slider.onValueChanged += row.Set;
        return row;
    }

    private void ShowPage(EPage shown)
    {
        BindWeather();
        foreach (EPage page in Enum.GetValues<EPage>())
        {
            Find<Control>($"{NameOf(page)}-section").IsVisible = page == shown;
            Find<Control>($"{NameOf(page)}-tab").Classes.Set("g-selected", page == shown);
        }
    }

    private void ShowSceneLook()
    {
        _postFx.ReadBaseline(out float bloom, out float exposure, out float saturation, out float contrast);
        _bloom.Show(bloom);
        _exposure.Show(exposure);
        _saturation.Show(saturation);
        _contrast.Show(contrast);
        _lutIndex = 0;
        StepLut(0);
    }

    /// <summary>
    /// A distance of 12.34 and a strength of 0.5 give "12.3m · 50%".
    /// </summary>
    private string DepthOfFieldText(float strength) => strength > 0 ? Format($"{_focusDistance:0.0}m · {strength * 100:0}%") : LocalizationManager.Get("None");

    private void OnStrengthChanged(float strength)
    {
        // Zero strength clears the effect but keeps the distance, so raising the slider again
        // returns to the same focus. If there is no distance yet, the middle of the screen is
        // focused: (960, 540) at 1920 x 1080.
        if (strength <= 0)
            _postFx.ClearDepthOfField();
        else if (_focusDistance > 0)
            _postFx.SetDepthOfField(_focusDistance, strength);
        else if (_camera?.Camera.PixelSize is { } screen)
            FocusAtScreenPoint(new Vector2(screen.X, screen.Y) / 2);
    }

    private void StepLut(int step)
    {
        int choices = _postFx.LutCount + 1;
        // Index 0 means no LUT, hence the extra choice. Adding the number of choices keeps a step
        // back from going negative: with 5 LUTs, (0 - 1 + 6) % 6 = 5. A step of 0 only rewrites
        // the label.
        _lutIndex = (_lutIndex + step + choices) % choices;
        if (step != 0)
            _postFx.SetLutIndex(_lutIndex);
        Find<TextBlock>("lut-value").Text = _lutIndex == 0 ? LocalizationManager.Get("None") : _postFx.GetLutDisplay(_lutIndex);
    }

    private void Reset()
    {
        _fov.Set(DefaultFov);
        _roll.Set(0);
        _speed.Set(1);
        _rotate.Set(1);
        _postFx.Reset();
        _focusDistance = 0;
        _dof.Show(0);
        // Needs the effects to be reset first, so that the rows show the scene's look rather than
        // the player's settings.
        ShowSceneLook();
        _weatherFx.Reset();
        BindL10n();
    }

    private sealed record SliderRow(GameSlider Slider, TextBlock Value, Func<float, string> Format, Action<float> Apply)
    {
        public void Set(float value)
        {
            // Leaves the slider alone during a drag, so that code does not pull it from under the
            // player's finger.
            if (!Slider.IsDragging)
                Slider.Value = value;
            Apply(value);
            Refresh();
        }

        /// <summary>Shows a value without raising a change.</summary>
        public void Show(float value)
        {
            Slider.SetValueWithoutNotify(value);
            Refresh();
        }

        /// <summary>
        /// Reads the slider, not the last argument, so the text can be rebuilt at any time, as
        /// after a change of language.
        /// </summary>
        public void Refresh() => Value.Text = Format(Slider.Value);
    }
}
