using System.Text;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;
using Vantrel.Core.Interface;

namespace Vantrel.Core.VehicleWorkshop;

// Actions on the selected part as a whole.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    private const int MaxPasteLength = 16 << 20;

    /// <summary>Text of copied properties. Kept when another part is selected, so that it can be pasted there.</summary>
    private readonly StringProperty _propertyStringProperty = new();

    private void DrawPropertyActions()
    {
        string label = LocalizationManager.Get("InputProperty");
        _builder.AddText(label, label, _propertyStringProperty.GetValue()).onChanged = _propertyStringProperty.SetValue;
        DrawAction("CopyProperty", CopyProperties);
        DrawAction("PasteProperty", PasteProperties);
        DrawAction("SetPrimary", SetPickedAsPrimary);
        EndActionRows();
    }

    private void CopyProperties()
    {
        // Write a single line, as the text field accepts no more.
        string text = RecordJson.Write(new CopyJsonContainer
        {
            typeName = _properties!.GetType().FullName!,
            values = Convert.ToBase64String(GZipUtil.Compress(Encoding.UTF8.GetBytes(RecordJson.Designs.Write(_properties))))
        });
        SceneHost.Current.Service<DisplayService>().Display.Clipboard = text;
        _propertyStringProperty.SetValue(text);
        GameDialog.ShowToast(LocalizationManager.Get("CopiedProperty"));
        RefreshInspector();
    }

    private void PasteProperties() => GameDialog.Ask(LocalizationManager.Get("OverrideProperty"), () =>
    {
        if (PickedRule is null || _properties is null)
            return;

        PrepareParameterModifyCommand();
        if (TryFillFrom(_propertyStringProperty.GetValue()))
        {
            AsyncSaveProperties(refreshInspector: false);
            ExecuteParameterModifiedCommand();
        }
        else
        {
            GameLog.Error(LogModule.UI, "Type mismatch during deserialization.");
            GameDialog.ShowToast(LocalizationManager.Get("TypeMismatch"));
        }

        _propertyStringProperty.SetValue("");
        RefreshInspector();
    }, AliveToken);

    /// <summary>Replaces the part's properties by the text. False unless it contains properties of the same kind of part.</summary>
    private bool TryFillFrom(string text)
    {
        try
        {
            if (YamlUtil.DeserializeYaml<CopyJsonContainer>(text) is not { values: not null } copied || copied.typeName != _properties!.GetType().FullName)
                return false;

            string json = Encoding.UTF8.GetString(GZipUtil.Decompress(Convert.FromBase64String(copied.values), MaxPasteLength));
            DIYBaseData part = DIYDataManager.Instance.GetData(PickedRule!.itemGuid)!;
            RecordJson.Designs.Fill(part.CreateDefaultProperty(), json);
            RecordJson.Designs.Fill(_properties, json);
            _properties.SetPropertyInfos();

            // Reset the values that the player has not changed on the copied part, as the two parts may have different defaults.
            RefreshDefaultFieldMap(part);
            foreach ((object value, object fallback) in _defaultFieldMap)
            {
                if (!_properties.IgnoresToggles && !IsModified(value))
                    ((IToggleableProperty)value).ResetFrom(fallback);
            }

            return true;
        }
        catch (Exception e) when (e is BadDataException or FormatException)
        {
            return false;
        }
    }

    /// <summary>Makes the selected part the primary one of its kind.</summary>
    private void SetPickedAsPrimary()
    {
        if (PickedRule is { } rule)
            gameMode.ExecuteCommand(new VehicleDIYSetAsMainCommand(gameMode.GetRules(), rule.ruleGuid), isReDo: false);
    }

    private void ExecuteSymmetry(ESymmetryAxis axis)
    {
        if (PickedRule is { } rule)
            gameMode.ExecuteCommand(new VehicleDIYSymmetryCommand(axis, rule), isReDo: false);
    }

    private void DrawConnectedModules(IConnectedModulesProperty connected)
    {
        foreach (string ruleGuid in connected.GetConnectedModules())
        {
            if (gameMode.GetBinding(ruleGuid) is { } part)
                _builder.AddContent(part.rule.GetDisplayName());
        }

        DrawButtonField("ConnectPickedModules", ">", () => Entity.Get<VehicleWorkshopPickItemsUIComponent>()?.SetPickItemHandler(
            new ConnectPickedModules(gameMode, connected, change => Edit(() =>
            {
                change();
                AsyncSaveProperties(refreshInspector: true);
            }))));
    }
}

/// <summary>Offers all modules among the parts of the design, so that a gun or turret can depend on some of them.</summary>
/// <param name="gameMode">The workshop.</param>
/// <param name="target">Property of the dependent part.</param>
/// <param name="edit">Applies a change as an undo step.</param>
public sealed class ConnectPickedModules(VehicleDIYGameMode gameMode, IConnectedModulesProperty target, Action<Action> edit) : IPickItemUIHandler
{
    private readonly DIYUserDefined.Rule[] _rules = [.. gameMode.GetRules().Where(rule => IsModulePart(gameMode, rule))];

    public IReadOnlyList<string> FilterLoadNames => [.. _rules.Select(gameMode.GetRuleNameWithParent)];

    public string GetTitleName() => "ConnectPickedModules";

    public IReadOnlyList<int> GetDefaultPickedIndexes() => [.. target.GetConnectedModules().Select(guid => Array.FindIndex(_rules, rule => rule.ruleGuid == guid)).Where(static index => index >= 0)];

    public void HandlePickItems(IReadOnlyList<int> indexes) => edit(() => target.SetConnectedModules([.. indexes.Select(index => _rules[index].ruleGuid)]));

    /// <summary>Whether the part is a module. True also for modelled parts that are marked as modules.</summary>
    private static bool IsModulePart(VehicleDIYGameMode gameMode, DIYUserDefined.Rule rule) =>
        (rule.GetCustomProperties(out DIYUserCustomizeBaseProperty? values) && values is DIYUserCustomizePlyformProperty { IsModule: true }) ||
        (DIYDataManager.Instance.GetData(rule.itemGuid)?.GetDataType() == DIYDataEnum.Item && gameMode.GetBinding(rule.ruleGuid)?.reference is { InternalModules.Length: > 0 });
}
