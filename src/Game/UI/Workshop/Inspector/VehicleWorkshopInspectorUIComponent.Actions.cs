using System.Text;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;
using Vantrel.Core.Interface;

namespace Vantrel.Core.VehicleWorkshop;

// What can be done with the chosen part as a whole.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    private const int MaxPasteLength = 16 << 20;

    /// <summary>Copied values as text. It stays when another part is chosen, to be pasted there.</summary>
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
        // All in one line, which is what a field takes from the clipboard.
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

    /// <summary>Any text may stand there. Only values of this kind of part are taken, and only as a whole.</summary>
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

            // Where the player has changed nothing about the other part, this one stays as it is: both have a usual value of their own.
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

    /// <summary>Of several hulls, turrets or guns this one is the vehicle's own.</summary>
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

/// <summary>Offers all parts of the design that have modules, so that a gun or turret can depend on some of them.</summary>
/// <param name="gameMode">The workshop.</param>
/// <param name="target">What depends.</param>
/// <param name="edit">Makes the change a step of the history.</param>
public sealed class ConnectPickedModules(VehicleDIYGameMode gameMode, IConnectedModulesProperty target, Action<Action> edit) : IPickItemUIHandler
{
    private readonly DIYUserDefined.Rule[] _rules = [.. gameMode.GetRules().Where(rule => IsModulePart(gameMode, rule))];

    public IReadOnlyList<string> FilterLoadNames => [.. _rules.Select(gameMode.GetRuleNameWithParent)];

    public string GetTitleName() => "ConnectPickedModules";

    public IReadOnlyList<int> GetDefaultPickedIndexes() => [.. target.GetConnectedModules().Select(guid => Array.FindIndex(_rules, rule => rule.ruleGuid == guid)).Where(static index => index >= 0)];

    public void HandlePickItems(IReadOnlyList<int> indexes) => edit(() => target.SetConnectedModules([.. indexes.Select(index => _rules[index].ruleGuid)]));

    /// <summary>What the player has modelled becomes a module only in battle.</summary>
    private static bool IsModulePart(VehicleDIYGameMode gameMode, DIYUserDefined.Rule rule) =>
        (rule.GetCustomProperties(out DIYUserCustomizeBaseProperty? values) && values is DIYUserCustomizePlyformProperty { IsModule: true }) ||
        (DIYDataManager.Instance.GetData(rule.itemGuid)?.GetDataType() == DIYDataEnum.Item && gameMode.GetBinding(rule.ruleGuid)?.reference is { InternalModules.Length: > 0 });
}
