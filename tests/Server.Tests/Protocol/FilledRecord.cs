/*
 * Builds a record by reflection: Of creates it and gives each property marked as a ProtoMember a
 * value, and Some makes that value, calling Of again for a nested record. A record type that
 * contained itself would therefore recurse without end.
 */
using System.Collections;
using System.Reflection;
using ProtoBuf;

namespace Vantrel.Tests;

/// <summary>Creates records of any type with a value in every field.</summary>
internal static class FilledRecord
{
    public static object Of(Type type)
    {
        object record = Activator.CreateInstance(type)!;
        foreach (PropertyInfo field in type.GetProperties().Where(static field => field.IsDefined(typeof(ProtoMemberAttribute))))
        {
            if (field.CanWrite)
                field.SetValue(record, Some(field.PropertyType));
            else if (field.GetValue(record) is IDictionary map)
                map.Add("key", new byte[] { 1 });
            else
                ((IList)field.GetValue(record)!).Add(Some(field.PropertyType.GetGenericArguments()[0]));
        }

        return record;
    }

    private static object Some(Type type)
    {
        if (type == typeof(string))
            return "text";
        if (type == typeof(bool))
            return true;
        // Index 1 in the order of the values, so that an enum starting at zero gets something
        // other than its default. The enum needs two members.
        if (type.IsEnum)
            return Enum.GetValues(type).GetValue(1)!;
        if (type.IsPrimitive)
            return Convert.ChangeType(3, type);
        if (!type.IsArray)
            return Of(type);

        var items = Array.CreateInstance(type.GetElementType()!, 2);
        // Only the second item is set, so a byte array becomes 0, 3.
        items.SetValue(Some(type.GetElementType()!), 1);
        return items;
    }
}
