using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

// Writes changes to the design. Each typed value is one undo step, and so is each drag.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    /// <summary>Values edited by rows that are not part of the properties.</summary>
    private readonly VehicleDIYInspectorProperty _inspectorProperty = new();

    private VehicleDIYParameterCommand? _parameterCommand;
    private bool _isScrubbing;

    /// <summary>Whether the rows must be redrawn as soon as the player has finished editing.</summary>
    private bool _isRefreshDeferred;

    /// <summary>Whether a redraw must wait: rows must not vanish under the pointer, nor text while it is being typed.</summary>
    private bool IsUserEditing => _isScrubbing || TransformGizmoManager.IsHeld ||
        UDocUIManager.FocusedTextField(view.InspectorFields) is { } typedIn && view.InspectorFields.IsVisualAncestorOf(typedIn);

    /// <summary>Call this when a drag in a schematic begins.</summary>
    public void BeginParameterDrag() => HandleOnBeginDrag();

    public void NotifyParameterChanged() => AsyncSaveProperties(refreshInspector: false);

    public void EndParameterDrag()
    {
        _isRefreshDeferred = true;
        HandleOnEndDrag();
    }

    public void HandleOnBeginDrag()
    {
        (_isScrubbing, _isRefreshDeferred) = (true, false);
        PrepareParameterModifyCommand();
    }

    public void HandleOnEndDrag()
    {
        _isScrubbing = false;
        gameMode.SetDirty();
        ExecuteParameterModifiedCommand();
        RefreshIfFree();
    }

    public void HandlePreValueChange(bool isDragging)
    {
        if (!isDragging)
            PrepareParameterModifyCommand();
    }

    public void HandlePostValueChange(bool isDragging)
    {
        if (!isDragging)
            ExecuteParameterModifiedCommand();
    }

    public void AsyncSaveProperties(bool refreshInspector) => SaveProperties(refreshInspector).Forget("values of a part");

    private void PrepareParameterModifyCommand() => _parameterCommand = PickedRule is { } rule ? new VehicleDIYParameterCommand([rule]) : null;

    private void ExecuteParameterModifiedCommand()
    {
        if (_parameterCommand is not { } command)
            return;

        _parameterCommand = null;
        command.RefreshTargetProperties();
        gameMode.ExecuteCommand(command, isReDo: false);
    }

    /// <summary>Applies a change as a single undo step.</summary>
    private void Edit(Action change)
    {
        PrepareParameterModifyCommand();
        change();
        ExecuteParameterModifiedCommand();
    }

    private async Task SaveProperties(bool refreshInspector)
    {
        if (PickedRule is not { } rule || _properties is not { } properties)
            return;

        properties.PostCheckProperties(_inspectorProperty, out bool isForced);
        rule.SetCustomProperties(properties);
        if (!_isScrubbing)
            gameMode.SetDirty();

        RefreshAmmoCardOnSave();
        _featureModules.ForEach(static module => module.OnPropertiesSaved());
        if (isForced)
        {
            await Frame.Next(AliveToken);
            if (PickedRule != rule)
                return;
        }

        if (!refreshInspector && !isForced)
            return;

        if (_isScrubbing)
            _isRefreshDeferred = true;
        else
            RefreshInspector();
    }

    /// <summary>Redraws the rows after the vehicle has changed, but not before the player has finished editing them.</summary>
    private void OnBindingChanged(bool isIncrement)
    {
        _isRefreshDeferred = true;
        RefreshIfFree();
    }

    private void OnFieldLeft(object? sender, RoutedEventArgs e) => RefreshIfFree();

    private void RefreshIfFree()
    {
        if (_isRefreshDeferred && !IsUserEditing)
            RefreshInspector();
    }
}
