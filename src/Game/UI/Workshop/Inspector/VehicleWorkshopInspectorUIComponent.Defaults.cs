/*
 * Pairs the live property objects of the selected part with their counterparts on a default copy
 * of the same part. DrawPickedRule calls RefreshDefaultFieldMap once the live properties are
 * loaded and before rows are drawn, because BindSwitch looks up its fallback through
 * GetDefaultField while it builds a row. Keys are compared by reference, so the map holds only for
 * the property instances it was built from.
 */
using System.Reflection;

namespace Vantrel.Core.VehicleWorkshop;

// Default values of the part, used by the reset buttons.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    private static readonly Dictionary<Type, FieldInfo[]> PropertyFieldCache = [];

    private readonly Dictionary<object, object> _defaultFieldMap = new(ReferenceEqualityComparer.Instance);
    private DIYUserCustomizeBaseProperty? _defaultProperties;
    private string _defaultPropertiesItemGuid = "";

    private void RefreshDefaultFieldMap(DIYBaseData part)
    {
        _defaultFieldMap.Clear();
        // The default copy is built again only when the item changes; two parts of the same item
        // share it. The map itself is rebuilt on each call, since its keys belong to the live
        // instance.
        if (_defaultProperties is null || _defaultPropertiesItemGuid != part.itemGUID)
        {
            (_defaultProperties, _defaultPropertiesItemGuid) = (part.CreateDefaultProperty(), part.itemGUID);
            _defaultProperties.SetPropertyInfos();
        }

        MapDefaultFields(_properties, _defaultProperties);
    }

    private void MapDefaultFields(object? live, object? fallback)
    {
        if (live is null || fallback?.GetType() != live.GetType())
            return;

        if (!PropertyFieldCache.TryGetValue(live.GetType(), out FieldInfo[]? fields))
            PropertyFieldCache.Add(live.GetType(), fields = live.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public));
        foreach (FieldInfo field in fields)
        {
            (object? value, object? defaultValue) = (field.GetValue(live), field.GetValue(fallback));
            if (value is FloatListClampProperty list && defaultValue is FloatListClampProperty usualList)
            {
                // Zip pairs by index and stops at the shorter list: with three live values and two
                // defaults, the third gets no entry and so no default.
                foreach ((FloatClampToggleableProperty one, FloatClampToggleableProperty usualOne) in list.value.Zip(usualList.value))
                    _defaultFieldMap[one] = usualOne;
            }
            else if (value is IToggleableProperty and not BulletPropertyWrapper && defaultValue?.GetType() == value.GetType())
            {
                _defaultFieldMap[value] = defaultValue;
            }
        }
    }

    /// <summary>
    /// Gives null for a property without an entry, so callers must accept a missing default.
    /// </summary>
    private ToggleableProperty<T>? GetDefaultField<T>(ToggleableProperty<T> property) => _defaultFieldMap.GetValueOrDefault(property) as ToggleableProperty<T>;
}
