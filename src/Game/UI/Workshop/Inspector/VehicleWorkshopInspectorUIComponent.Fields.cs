using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// Drawers for each type of property. The name of a field is the text key of its label.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    // These lists leave out values that do not apply to the player's designs, such as
    // energy weapons, track wheels, and modules of ships, aircraft and people.
    private static readonly FireState[] FireStateEnum = [FireState.Simple, FireState.Advance, FireState.Drum];
    private static readonly HitBox.EHitBoxType[] HitBoxTypeEnum = [HitBox.EHitBoxType.Simple, HitBox.EHitBoxType.IntermittentArmor, HitBox.EHitBoxType.ReactiveArmor];

    private static readonly EInternalModuleType[] ModuleEnum =
    [
        EInternalModuleType.Transmission, EInternalModuleType.Engine, EInternalModuleType.HeatSink, EInternalModuleType.OilTank, EInternalModuleType.Traversing,
        EInternalModuleType.Breech, EInternalModuleType.Elevator, EInternalModuleType.Sighting, EInternalModuleType.AmmoShell, EInternalModuleType.Crew,
        EInternalModuleType.InternalArmor, EInternalModuleType.Radiator, EInternalModuleType.AutoReloader, EInternalModuleType.Barrel,
        EInternalModuleType.MainStructure, EInternalModuleType.WheelOrTrack
    ];

    private readonly Dictionary<Type, Action<string, object>> _fieldDrawers = [];

    /// <summary>Registers how properties of exactly this type are drawn. A later call replaces an earlier one.</summary>
    public void RegisterFieldDrawer<T>(Action<string, T> draw) => _fieldDrawers[typeof(T)] = (name, value) => draw(name, (T)value);

    public void DrawField(string fieldName) => DrawFieldRow(fieldName, _properties?.GetField(fieldName));

    /// <summary>Draws a value with the drawer for its type, or nothing if there is no such drawer.</summary>
    public void DrawFieldRow(string fieldName, object? value)
    {
        if (value is not null && _fieldDrawers.TryGetValue(value.GetType(), out Action<string, object>? draw))
            draw(fieldName, value);
    }

    /// <summary>Starts a section, and returns its element.</summary>
    public Avalonia.Controls.Control DrawSectionTitle(DisplayTitleLabelProperty title) => _builder.BeginSection(title.GetDisplayName());

    public void DrawAction(string text, Action onClicked, bool danger = false) => _builder.AddAction(LocalizationManager.Get(text), onClicked, danger);

    public void EndActionRows() => _builder.EndActions();

    public void DrawButtonField(string label, string buttonText, Action onClicked) => DrawButton(LocalizationManager.Get(label), LocalizationManager.Get(buttonText), onClicked);

    private void RegisterFieldDrawers()
    {
        RegisterFieldDrawer<ToggleProperty>(DrawSwitchField);
        RegisterFieldDrawer<FloatToggleableProperty>(DrawToggleableField);
        RegisterFieldDrawer<FloatClampToggleableProperty>(DrawToggleableField);
        RegisterFieldDrawer<IntToggleableProperty>(DrawToggleableField);
        RegisterFieldDrawer<IntClampToggleableProperty>(DrawToggleableField);
        RegisterFieldDrawer<Vector3Property>(DrawVectorProperty);
        RegisterFieldDrawer<EnumProperty<FireState>>((name, value) => DrawEnumListField(name, value, FireStateEnum, refreshOnChanged: true));
        RegisterFieldDrawer<EnumProperty<HitBox.EHitBoxType>>((name, value) => DrawEnumListField(name, value, HitBoxTypeEnum, refreshOnChanged: true));
        RegisterFieldDrawer<EnumProperty<EInternalModuleType>>((name, value) => DrawEnumListField(name, value, ModuleEnum, refreshOnChanged: true));
        RegisterEnum<EMeshType>();
        RegisterEnum<EBinocularType>();
        RegisterEnum<ESeparateFireType>();
        RegisterEnum<ESeparateFireShortKeyType>();
        RegisterEnum<ETurretActionType>();
        RegisterFieldDrawer<DisplayTitleLabelProperty>((_, title) => DrawSectionTitle(title));
        RegisterFieldDrawer<DisplayContentLabelProperty>((_, text) => _builder.AddContent(text.GetDisplayName()));
        RegisterFieldDrawer<StringProperty>(DrawInputField);
        RegisterFieldDrawer<HelpBoxProperty>((_, help) => DrawHelpBoxField(help));
        RegisterFieldDrawer<FloatListClampProperty>((_, list) => DrawFloatListField(list));
        RegisterFieldDrawer<BulletPropertyWrapper>((_, shells) => DrawBulletPropertyField(shells.value));
        RegisterFieldDrawer<List<TireProperty>>((_, tires) => DrawSteerDataPropertyField(tires));
    }

    private void RegisterEnum<T>() where T : struct, Enum =>
        RegisterFieldDrawer<EnumProperty<T>>((name, value) => DrawEnumListField(name, value, EnumChoices<T>.Values, refreshOnChanged: true));

    private void DrawButton(string label, string buttonText, Action onClicked) => _builder.AddButton(label, label, buttonText).onClicked = onClicked;

    /// <summary>
    /// Whether the selected item is a shell or tyre. These belong to the design alone, so their values always apply, without a switch for
    /// each.
    /// </summary>
    private bool IsOwnItem => SubFocus is { Kind: EVehicleSubObject.Ammo or EVehicleSubObject.Tire };

    /// <summary>Whether the value differs from the part's default.</summary>
    public bool IsModified(object? value) => value is IToggleableProperty property && _defaultFieldMap.TryGetValue(value, out object? fallback) && property.IsModifiedFrom(fallback);

    /// <summary>Draws a number, with its switch if it has one. While the switch is off, the part's default applies.</summary>
    private void DrawToggleableField<T>(string fieldName, ToggleableProperty<T> property) where T : struct, INumber<T>
    {
        InspectorNumberRow row = AddSwitchableRow(fieldName, property, typeof(T) != typeof(float), hasField: true, out Action refreshReset);
        SetupScrub(row.scrub, float.CreateSaturating(property.GetValue()), number =>
        {
            // Clamp numbers that are too large for the type.
            property.SetValue(T.CreateSaturating(number));
            Show();
            refreshReset();
            AsyncSaveProperties(property.refreshOnChanged);
        });
        Show();

        void Show() => row.scrub.SetDisplayValue(property.GetValue());
    }

    /// <summary>Draws a property that consists only of its switch.</summary>
    private void DrawSwitchField(string fieldName, ToggleProperty property) =>
        AddSwitchableRow(fieldName, property, whole: false, hasField: false, out _);

    private InspectorNumberRow AddSwitchableRow<T>(string fieldName, ToggleableProperty<T> property, bool whole, bool hasField, out Action refreshReset)
    {
        string label = LocalizationManager.Get(fieldName);
        InspectorNumberRow row = _builder.AddNumber(label, label, whole, hasField && IsOwnItem ? null : property.isEnabled, hasField);
        refreshReset = BindSwitch(row, property, property.refreshOnChanged, row.scrub.SetInteract);
        return row;
    }

    /// <summary>Connects a row's switch and reset button. Returns the action that updates the reset button.</summary>
    private Action BindSwitch<T>(InspectorSwitchRow row, ToggleableProperty<T> property, bool refreshOnChanged, Action<bool> setInteract)
    {
        ToggleableProperty<T>? fallback = GetDefaultField(property);
        row.onEnableChanged = isOn => Edit(() =>
        {
            property.Switch(isOn, fallback);
            setInteract(isOn);
            row.SetOff(!isOn);
            RefreshReset();
            AsyncSaveProperties(refreshOnChanged);
        });
        row.onReset = () => Edit(() =>
        {
            property.ResetFrom(fallback);
            AsyncSaveProperties(refreshInspector: true);
        });
        RefreshReset();
        return RefreshReset;

        void RefreshReset() => row.SetResetVisible(IsOwnItem ? fallback is not null && !EqualityComparer<T>.Default.Equals(property.GetValue(), fallback.GetValue()) : property.IsModifiedFrom(fallback));
    }

    /// <summary>Connects a number field. Text that is no number is ignored.</summary>
    private void SetupScrub(NumberScrubControl scrub, float value, Action<float> apply)
    {
        scrub.SetDisplayValue(value);
        scrub.onBeginDrag = HandleOnBeginDrag;
        scrub.onEndDrag = HandleOnEndDrag;
        scrub.onValueChanged = (text, isDragging) =>
        {
            if (!NumberScrubControl.TryRead(text, out float number))
                return;

            HandlePreValueChange(isDragging);
            apply(number);
            HandlePostValueChange(isDragging);
        };
    }

    private void DrawVectorProperty(string fieldName, Vector3Property property) => DrawVector3Field(fieldName, property.GetValue(), value =>
    {
        property.SetValue(value);
        AsyncSaveProperties(property.refreshOnChanged);
    });

    private void DrawVector3Field(string label, SerializeVector3 value, Action<SerializeVector3> onChanged)
    {
        string text = LocalizationManager.Get(label);
        InspectorVector3Row row = _builder.AddVector3(text, text, label == "Rotation" ? InspectorBuilder.AngleDragScale : InspectorBuilder.PositionDragScale);
        SetupScrub(row.x, value.x, x => onChanged(value = value with { x = x }));
        SetupScrub(row.y, value.y, y => onChanged(value = value with { y = y }));
        SetupScrub(row.z, value.z, z => onChanged(value = value with { z = z }));
    }

    /// <summary>Draws a stepper that cycles through the choices. A value that is not among them is kept until the first step.</summary>
    /// <param name="hasSwitch">False if another row contains the switch.</param>
    private void DrawEnumListField<T>(string fieldName, EnumProperty<T> property, T[] choices, bool refreshOnChanged, bool hasSwitch = true) where T : struct, Enum
    {
        string label = LocalizationManager.Get(fieldName);
        InspectorEnumRow row = _builder.AddEnum(label, label, null, -1, Name(property.GetValue()), hasSwitch && !IsOwnItem ? property.isEnabled : null);
        Action refreshReset = BindSwitch(row, property, refreshOnChanged, row.SetInteract);
        row.onPrev = () => Step(-1);
        row.onNext = () => Step(1);

        void Step(int step) => Edit(() =>
        {
            int index = Array.IndexOf(choices, property.GetValue()) + step;
            property.SetValue(choices[index < 0 ? choices.Length - 1 : index % choices.Length]);
            row.value.Text = Name(property.GetValue());
            refreshReset();
            AsyncSaveProperties(refreshOnChanged);
        });

        static string Name(T value) => LocalizationManager.Get(value.ToString());
    }

    private void DrawInputField(string fieldName, StringProperty property)
    {
        string label = LocalizationManager.Get(fieldName);
        _builder.AddText(label, label, property.GetValue()).onChanged = text => Edit(() =>
        {
            property.SetValue(text);
            AsyncSaveProperties(refreshInspector: false);
        });
    }

    /// <summary>Draws a help text, with a button if it has a URL.</summary>
    private void DrawHelpBoxField(HelpBoxProperty help)
    {
        if (help.HasUrl)
            DrawButton(help.GetDisplayName(), LocalizationManager.Get("VisitHelp"), help.JumpUrl);
        else
            _builder.AddHelp(help.GetDisplayName());
    }

    private void DrawFloatListField(FloatListClampProperty list)
    {
        for (int i = 0; i < list.value.Count; i++)
            DrawToggleableField($"{i}", list.value[i]);

        DrawAction("Add", () => Edit(() =>
        {
            list.AddProperty();
            AsyncSaveProperties(refreshInspector: true);
        }));
        DrawAction("Remove", () => ConfirmDelete(() => Edit(() =>
        {
            list.RemoveProperty();
            AsyncSaveProperties(refreshInspector: true);
        })), danger: true);
        EndActionRows();
    }

    private void ConfirmDelete(Action delete) => GameDialog.Ask(LocalizationManager.Get("ConfirmDeleteItem"), delete, AliveToken);

    private static class EnumChoices<T> where T : struct, Enum
    {
        public static readonly T[] Values = Enum.GetValues<T>();
    }
}
