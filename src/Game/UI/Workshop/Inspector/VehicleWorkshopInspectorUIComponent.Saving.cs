using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

// How a change gets into the design. A typed value is one step of the history, and so is a whole drag.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    /// <summary>What rows edit that the values themselves do not hold.</summary>
    private readonly VehicleDIYInspectorProperty _inspectorProperty = new();

    private VehicleDIYParameterCommand? _parameterCommand;
    private bool _isScrubbing;

    /// <summary>The rows are drawn anew when the player's hand has left them.</summary>
    private bool _isRefreshDeferred;

    /// <summary>Rows must not go from under the pointer, nor letters while they are being typed.</summary>
    private bool IsUserEditing => _isScrubbing || TransformGizmoManager.IsHeld ||
        UDocUIManager.FocusedTextField(view.InspectorFields) is { } typedIn && view.InspectorFields.IsVisualAncestorOf(typedIn);

    /// <summary>A drawing beside the rows is dragged.</summary>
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

    /// <summary>One change that is one step.</summary>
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

    /// <summary>Each change of the design ends here, with the vehicle that it makes.</summary>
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
