using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// A strip of vehicles in one row, with tabs of nations, a choice of ranks and a search above it. Its owner gives it the
/// vehicles, hears of clicks and says which one is chosen.
/// </summary>
public sealed class HorizontalVehiclePickerController : IDisposable
{
    /// <summary>Two clicks within so many seconds are a double click.</summary>
    private const float DoubleClickWindow = 0.4f;

    /// <summary>So far a notch of the wheel scrolls.</summary>
    private const double WheelStep = 184;

    private readonly List<VehicleCard> _cards = [];
    private readonly List<Control> _leadingElements = [];
    private readonly HorizontalVehicleThumbnailLoader _thumbnailLoader = new();
    private readonly HorizontalVehicleCardBinder _cardBinder;
    private readonly HorizontalVehicleFilterController _filter;
    private readonly ScrollViewer _scroll;
    private readonly Panel _grid;

    private UiTimer? _thumbnailRefresh;
    private string _selectedGuid = "";
    private bool _active;
    private VehicleInfo? _lastClickedVehicle;
    private float _lastClickTime;

    /// <param name="root">Holds the search field, the choice of ranks and the tabs.</param>
    /// <param name="scroll">The window of the strip.</param>
    /// <param name="grid">Holds the cards.</param>
    /// <param name="cardTemplate">For one vehicle.</param>
    /// <param name="pickerTabTemplate">For one nation.</param>
    public HorizontalVehiclePickerController(Control root, ScrollViewer scroll, Panel grid, TemplateSlot cardTemplate, TemplateSlot pickerTabTemplate)
    {
        _filter = new HorizontalVehicleFilterController(root, pickerTabTemplate);
        _cardBinder = new HorizontalVehicleCardBinder(cardTemplate, OnCardClicked);
        _scroll = scroll;
        _grid = grid;
    }

    /// <summary>Gets the vehicle, and 2 for a double click, whose first click was reported too.</summary>
    public event Action<VehicleInfo, int>? VehicleClicked;

    /// <inheritdoc cref="HorizontalVehicleFilterController.ExternalFilterCleared"/>
    public event Action? ExternalFilterCleared
    {
        add => _filter.ExternalFilterCleared += value;
        remove => _filter.ExternalFilterCleared -= value;
    }

    public IReadOnlyList<VehicleInfo> FilteredVehicles => _filter.FilteredVehicles;

    public void Activate()
    {
        if (_active)
            return;

        _active = true;
        _filter.FilteredVehiclesChanged += RebuildCards;
        _filter.Activate();
        _scroll.AddHandler(InputElement.PointerWheelChangedEvent, OnWheel, RoutingStrategies.Tunnel);
        _scroll.ScrollChanged += OnScrolled;
        RebuildCards();
    }

    public void Deactivate()
    {
        if (!_active)
            return;

        _active = false;
        _filter.FilteredVehiclesChanged -= RebuildCards;
        _filter.Deactivate();
        _scroll.RemoveHandler(InputElement.PointerWheelChangedEvent, OnWheel);
        _scroll.ScrollChanged -= OnScrolled;
        _lastClickedVehicle = null;
        ReleaseCards();
    }

    public void Dispose() => Deactivate();

    public void SetVehicles(IEnumerable<VehicleInfo> vehicles) => _filter.SetVehicles(vehicles);

    /// <inheritdoc cref="HorizontalVehicleFilterController.SetExternalFilter"/>
    public void SetExternalFilter(Func<VehicleInfo, bool>? filter) => _filter.SetExternalFilter(filter);

    /// <inheritdoc cref="HorizontalVehicleFilterController.Refresh"/>
    public void Refresh() => _filter.Refresh();

    /// <summary>Like <see cref="AddLeadingElement"/>, it shows when the strip is built the next time.</summary>
    public void ClearLeadingElements() => _leadingElements.Clear();

    /// <summary>Puts something before the vehicles.</summary>
    public void AddLeadingElement(Control element) => _leadingElements.Add(element);

    /// <summary>Marks a vehicle, now or when its card is there again.</summary>
    public void SetSelectedVehicle(VehicleInfo? vehicle)
    {
        _selectedGuid = vehicle?.GetLoadGUID() ?? "";
        RefreshSelection();
    }

    public void ScrollTo(string vehicleGuid) => _cards.Find(card => card.Vehicle!.GetLoadGUID() == vehicleGuid)?.Root.BringIntoView();

    private void RebuildCards()
    {
        ReleaseCards();
        _grid.Children.AddRange(_leadingElements);
        foreach (VehicleInfo vehicle in FilteredVehicles)
        {
            VehicleCard card = _cardBinder.Bind(vehicle, _filter.PinnedVehicles);
            _cards.Add(card);
            _grid.Children.Add(card.Root);
        }

        RefreshSelection();

        // The cards have no places before the next layout.
        _thumbnailRefresh = _scroll.After(0, UpdateThumbnails);
    }

    private void ReleaseCards()
    {
        _thumbnailRefresh?.Pause();
        _thumbnailLoader.CancelAll(_cards);
        _cards.ForEach(_cardBinder.Recycle);
        _cards.Clear();
        _grid.Children.Clear();
    }

    private void RefreshSelection()
    {
        foreach (VehicleCard card in _cards)
            card.Root.Classes.Set("g-selected", card.Vehicle!.GetLoadGUID() == _selectedGuid);
    }

    private void OnCardClicked(VehicleInfo vehicle)
    {
        float now = GameTime.RealNow;
        bool isDouble = vehicle == _lastClickedVehicle && now - _lastClickTime < DoubleClickWindow;
        _lastClickedVehicle = isDouble ? null : vehicle;
        _lastClickTime = now;
        VehicleClicked?.Invoke(vehicle, isDouble ? 2 : 1);
    }

    private void OnScrolled(object? sender, ScrollChangedEventArgs e) => UpdateThumbnails();
    private void UpdateThumbnails() => _thumbnailLoader.UpdateVisible(_scroll, _cards);

    /// <summary>Most wheels turn only up and down, and the strip has nothing but left and right.</summary>
    private void OnWheel(object? sender, PointerWheelEventArgs e)
    {
        _scroll.Offset = _scroll.Offset.WithX(_scroll.Offset.X - (e.Delta.X + e.Delta.Y) * WheelStep);
        e.Handled = true;
    }
}
