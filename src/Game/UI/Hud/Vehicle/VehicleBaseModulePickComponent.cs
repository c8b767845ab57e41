using Avalonia.Controls;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>
/// Shows a numbered button for each selectable part of the vehicle. While the list is open, each keeps its number, even if others break or
/// are repaired: the player may be about to press it.
/// </summary>
public abstract class VehicleBaseModulePickComponent : VehicleBaseComponent, ILateUpdatable
{
    /// <summary>
    /// Height of the row of buttons above the screen's lower edge, in units of the interface. Lower buttons would cover messages.
    /// </summary>
    private const float RowHeight = 236;

    /// <summary>
    /// All parts that were selectable since the numbering began, in the order of
    /// their numbers. Buttons of parts that are no longer selectable stay hidden.
    /// </summary>
    private readonly List<(InternalModule Module, Button Button)> _buttons = [];
    private readonly List<Vector2> _occupied = [];
    private IReadOnlyList<InternalModule> _internalModules = [];
    private bool _isOpen;

    /// <summary>Number of buttons when the row was built. Buttons that are added later stand on the right of the row.</summary>
    private int _initialCount;

    /// <summary>The function that the number keys have for these buttons.</summary>
    public abstract ENumericalKeyType KeyType { get; }

    public bool HasChoice => _buttons.Exists(static choice => choice.Button.IsVisible);

    /// <summary>Whether an earlier choice is still being carried out. The buttons are then hidden, but their keys still count.</summary>
    protected abstract bool IsBusy { get; }

    /// <summary>Whether icons are tinted in the colour of their state.</summary>
    protected virtual bool TintsIcons => false;

    public override void OnActivate() => _internalModules = VehicleModuleUtil.GetModules(Vehicle);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<NumericalKeyEvent>(OnNumber);
        foreach (InternalModule module in _internalModules)
        {
            Listen(module.Component?.OnStateChanged, _ => Refresh());
            Listen(module.Component?.OnSubstituted, _ => Refresh());
        }
    }

    public void LateUpdate(float dt)
    {
        if (!HasChoice || Vehicle.GetMainCamera() is not { } viewCamera)
            return;

        bool isBusy = IsBusy, isInRow = Vehicle is VehicleInitSystem { vehicleComponents.playerCamera: { } camera } &&
            (camera.inZoomState || camera.ActiveMode is not (EPlayerCameraMode.GroundThirdPerson or EPlayerCameraMode.GroundFollow));
        float left = (viewCamera.PixelSize.X - _buttons.Take(_initialCount).Sum(static choice => SizeOf(choice.Button).X)) / 2;
        _occupied.Clear();
        foreach ((InternalModule module, Button button) in _buttons)
        {
            Vector3 seen = isInRow ? GetNextRowPosition(ref left, button) : viewCamera.WorldToScreen(module.Component!.GetCenterPosition());
            CanvasMark.Place(button, isBusy || seen.Z < 0 ? CanvasMark.Parked : FindFreePosition(seen.AsVector2(), button));
        }
    }

    public override void OnDeactivate()
    {
        Clear();
        base.OnDeactivate();
    }

    /// <summary>The parts that are selectable now, with the colour of their state.</summary>
    protected abstract IEnumerable<(InternalModule Module, Color State)> GetChoices();

    protected abstract void Choose(InternalModule module);

    protected void SetOpen(bool isOpen)
    {
        _isOpen = isOpen;
        Refresh();
    }

    private static float ScaleOf(Button button) => (float)(TopLevel.GetTopLevel(button)?.RenderScaling ?? 1);

    /// <summary>In pixels.</summary>
    private static Vector2 SizeOf(Button button) => new Vector2((float)button.Bounds.Width, (float)button.Bounds.Height) * ScaleOf(button);

    /// <summary>Next position in a row above the shells, for views that do not show the parts well.</summary>
    private static Vector3 GetNextRowPosition(ref float left, Button button)
    {
        float width = SizeOf(button).X;
        left += width;
        return new Vector3(left - width / 2, RowHeight * ScaleOf(button), 0);
    }

    /// <summary>
    /// Greedy label placement: moves a button down until it covers no earlier one, since parts hide each other when seen from behind.
    /// </summary>
    private Vector2 FindFreePosition(Vector2 position, Button button)
    {
        Vector2 size = SizeOf(button);
        for (int i = 0; i < _occupied.Count; i++)
        {
            Vector2 apart = Vector2.Abs(_occupied[i] - position);
            if (apart.X >= size.X || apart.Y >= size.Y)
                continue;

            position.Y = _occupied[i].Y - size.Y - 1;
            i = -1;
        }

        _occupied.Add(position);
        return position;
    }

    private void Refresh()
    {
        (InternalModule Module, Color State)[] choices = _isOpen ? [.. GetChoices()] : [];

        // Parts keep their numbers so that the player does not press a wrong one.
        // With nothing to select that cannot happen, so numbering starts again.
        if (choices.Length == 0)
            Clear();
        foreach ((InternalModule module, Button button) in _buttons)
            button.IsVisible = Array.Exists(choices, choice => choice.Module == module);
        foreach ((InternalModule module, Color state) in choices)
        {
            Button button = _buttons.Find(known => known.Module == module).Button ?? AddButton(module);
            Icon icon = button.Part<Icon>("Icon");
            icon.Sprite = UiSprite.Of(module.GetModuleIcon());
            if (TintsIcons)
                icon.Tint = HudColors.Brush(state);
            button.Part<Border>("State").Background = HudColors.Brush(state);
        }

        if (_initialCount == 0)
            _initialCount = _buttons.Count;
    }

    private Button AddButton(InternalModule module)
    {
        var button = (Button)view.repairModuleTemplate.CloneInto((Panel)view.repairModuleTemplate.Parent!);
        button.Click += (_, _) => Choose(module);
        _buttons.Add((module, button));
        VehicleBaseNumericalKeyComponent.ShowKey(button.Part<TextBlock>("Text"), _buttons.Count);
        return button;
    }

    private void Clear()
    {
        foreach ((_, Button button) in _buttons)
            ((Panel)button.Parent!).Children.Remove(button);
        _buttons.Clear();
        _initialCount = 0;
    }

    private void OnNumber(NumericalKeyEvent key)
    {
        if (key.NumericalKeyType == KeyType && key.Index < _buttons.Count && _buttons[key.Index].Button.IsVisible)
            Choose(_buttons[key.Index].Module);
    }
}
