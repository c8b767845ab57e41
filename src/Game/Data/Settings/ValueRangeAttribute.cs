using System.Reflection;

namespace Vantrel.Core;

/// <summary>As far as the slider of a setting goes. What a file has beyond that is brought back when it is read.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ValueRangeAttribute(float lowest, float highest) : Attribute
{
    public float Lowest => lowest;
    public float Highest => highest;

    /// <summary>Brings a record's settings within their bounds.</summary>
    public static void Clamp(object record)
    {
        foreach (FieldInfo field in record.GetType().GetFields())
        {
            if (field.GetCustomAttribute<ValueRangeAttribute>() is { } range)
                field.SetValue(record, Convert.ChangeType(Math.Clamp(Convert.ToSingle(field.GetValue(record)), range.Lowest, range.Highest), field.FieldType));
        }
    }
}
