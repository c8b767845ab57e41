using System.Reflection;

namespace Vantrel.Core;

/// <summary>The range of a setting's slider. Values outside it are clamped when a file is read.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ValueRangeAttribute(float lowest, float highest) : Attribute
{
    public float Lowest => lowest;
    public float Highest => highest;

    /// <summary>Clamps all settings of a record to their ranges.</summary>
    public static void Clamp(object record)
    {
        foreach (FieldInfo field in record.GetType().GetFields())
        {
            if (field.GetCustomAttribute<ValueRangeAttribute>() is { } range)
                field.SetValue(record, Convert.ChangeType(Math.Clamp(Convert.ToSingle(field.GetValue(record)), range.Lowest, range.Highest), field.FieldType));
        }
    }
}
