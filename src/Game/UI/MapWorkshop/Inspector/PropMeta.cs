using System.Collections;
using System.Reflection;
using CustomAttributes;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Type of editor for a property.</summary>
public enum PropKind { Bool = 0, Float = 1, Int = 2, Short = 3, Color = 4, Enum = 5, String = 6, EnumList = 7, StringList = 8, MapData = 9 }

/// <summary>Metadata of a property that all map items of a type have.</summary>
public sealed class PropMeta
{
    private static readonly Dictionary<Type, PropMeta[]> PropMetaCache = [];
    private static readonly Dictionary<Type, string> KindKeys = [];

    private readonly FieldInfo _field;
    private readonly string? _labelKey;

    private PropMeta(FieldInfo field, PropKind kind)
    {
        (_field, this.kind, _labelKey) = (field, kind, field.GetCustomAttribute<LocalizedLabelAttribute>()?.Text);
        if (kind is PropKind.Float or PropKind.Int)
            range = field.GetCustomAttribute<RuntimeInspectorRangeAttribute>();
        if (kind is PropKind.Enum or PropKind.EnumList)
        {
            enumValues = [.. Enum.GetValues(kind == PropKind.Enum ? field.FieldType : field.FieldType.GenericTypeArguments[0]).Cast<object>()];
            enumNames = Array.ConvertAll(enumValues, static value => value.ToString()!);
        }
    }

    public PropKind kind { get; }
    public string fieldName => _field.Name;
    public string Label => _labelKey is null ? fieldName : LocalizationManager.Get(_labelKey);

    /// <summary>Allowed range of a number; null if it has no limits.</summary>
    public RuntimeInspectorRangeAttribute? range { get; }

    /// <summary>Enum values, in numerical order.</summary>
    public object[] enumValues { get; } = [];

    /// <summary>Names of the enum values in the code, independent of the language.</summary>
    public string[] enumNames { get; } = [];

    /// <summary>Display names of the enum values.</summary>
    public string[] EnumLabels => Array.ConvertAll(enumValues, static value => LocalizationManager.Get(value switch
    {
        eTag tag => tag.GetNameKey(),
        WeatherAPI => $"DW_Weather_{value}",
        ESpawnPointType => $"SpawnPointType_{value}",
        SpawnTeamRule => $"SpawnTeamRule_{value}",
        TimeProgressModeAPI => $"TimeProgress_{value}",
        TeamManager.Team.none => "None",
        _ => value.ToString()
    }));

    /// <summary>Properties of a class, those declared in the class itself first.</summary>
    public static PropMeta[] GetPropMetas(Type recordType)
    {
        if (!PropMetaCache.TryGetValue(recordType, out PropMeta[]? known))
            PropMetaCache[recordType] = known = [.. FieldsOf(recordType).Select(Describe).OfType<PropMeta>()];
        return known;
    }

    /// <summary>Translated name of the item's type. The text key contains the class name without the common parts.</summary>
    public static string KindNameOf(Type recordType)
    {
        if (!KindKeys.TryGetValue(recordType, out string? key))
            KindKeys[recordType] = key = "map_kind_" + recordType.Name.Replace("DIYMap", "").Replace("ItemComponentJson", "").Replace("ComponentJson", "");
        return LocalizationManager.Get(key);
    }

    public object? Get(DIYMapItemComponentJson record) => _field.GetValue(record);
    public void Set(DIYMapItemComponentJson record, object? value) => _field.SetValue(record, value);

    /// <summary>Sets a number, truncated and clamped to the field's type.</summary>
    public void SetNumber(DIYMapItemComponentJson record, float value) => Set(record, kind switch
    {
        PropKind.Int => (object)(int)value,
        PropKind.Short => (short)Math.Clamp(value, short.MinValue, short.MaxValue),
        _ => value
    });

    private static IEnumerable<FieldInfo> FieldsOf(Type? type)
    {
        for (; type is not null; type = type.BaseType)
        {
            foreach (FieldInfo field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly).OrderBy(static field => field.MetadataToken))
                yield return field;
        }
    }

    private static PropMeta? Describe(FieldInfo field) => !field.IsDefined(typeof(RuntimeInspectorHiddenAttribute)) && KindOf(field.FieldType) is { } kind ? new PropMeta(field, kind) : null;

    private static PropKind? KindOf(Type type) =>
        type == typeof(bool) ? PropKind.Bool
        : type == typeof(float) ? PropKind.Float
        : type == typeof(int) ? PropKind.Int
        : type == typeof(short) ? PropKind.Short
        : type == typeof(Color) ? PropKind.Color
        : type.IsEnum ? PropKind.Enum
        : type == typeof(string) ? PropKind.String
        : type == typeof(List<string>) ? PropKind.StringList
        : type.IsAssignableTo(typeof(IList)) && type.GenericTypeArguments is [{ IsEnum: true }] ? PropKind.EnumList
        : type.IsAssignableTo(typeof(MapData)) ? PropKind.MapData
        : null;
}
