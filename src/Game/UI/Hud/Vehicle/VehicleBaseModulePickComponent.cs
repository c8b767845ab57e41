using Avalonia.Controls;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>
/// Puts a numbered button over each part of the vehicle that can be chosen, as long as something is to be chosen. While the list is open, each part
/// keeps its number and its place, whatever breaks or is mended meanwhile: the player may be about to press it.
/// </summary>
public abstract class VehicleBaseModulePickComponent : VehicleBaseComponent, ILateUpdatable
{
    /// <summary>Over the lower edge of the screen, clear of what is told there.</summary>
    private const float RowHeight = 236;

    /// <summary>All that could be chosen since the list was opened, in the order of their numbers. The buttons of the others are hidden.</summary>
    private readonly List<(InternalModule Module, Button Button)> _buttons = [];
    private readonly List<Vector2> _occupied = [];
    private IReadOnlyList<InternalModule> _internalModules = [];
    private bool _isOpen;

    /// <summary>So many of them the row had when it began. Those that came later stand on its right.</summary>
    private int _initialCount;

    /// <summary>Which number keys belong to the buttons.</summary>
    public abstract ENumericalKeyType KeyType { get; }

    public bool HasChoice => _buttons.Exists(static choice => choice.Button.IsVisible);

    /// <summary>The crew is at it already: the buttons hide until it has finished, but their keys still count.</summary>
    protected abstract bool IsBusy { get; }

    /// <summary>The pictures take the colour of their marks.</summary>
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

    /// <summary>What can be chosen now, with the colour of its mark.</summary>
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

    /// <summary>Through a sight, from within or from above the player does not see the whole vehicle, so the buttons stand side by side above the shells.</summary>
    private static Vector3 GetNextRowPosition(ref float left, Button button)
    {
        float width = SizeOf(button).X;
        left += width;
        return new Vector3(left - width / 2, RowHeight * ScaleOf(button), 0);
    }

    /// <summary>Seen from behind, parts hide each other. Their buttons must not: a later one moves down until it is clear.</summary>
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

        // With nothing to choose, nobody is about to press anything.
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
