using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vantrel.Core;

/// <summary>Deep comparison of two records by their fields. Logs the first difference.</summary>
public static class ObjectEqualUtil
{
    private const BindingFlags OwnFields = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    public static bool IsEquals(object? self, object? other)
    {
        if (FindDifference(self, other, new HashSet<(object, object)>(new ReferencePairComparer())) is not { } path)
            return true;

        GameLog.Error(LogModule.System, $"Diff field name '{path}' between {self} and {other}");
        return false;
    }

    /// <returns>Path of the first difference, as in "gun/reload/"; null if there is none.</returns>
    private static string? FindDifference(object? a, object? b, HashSet<(object, object)> visited)
    {
        if (ReferenceEquals(a, b))
            return null;
        if (a is null || b is null)
            return "<null reference>";
        if (a.GetType() != b.GetType())
            return "different type";
        if (a is string or Enum || a.GetType().IsPrimitive)
        {
            if (a.Equals(b))
                return null;

            GameLog.Error(LogModule.System, $"{a} | {b}");
            return "";
        }

        if (!visited.Add((a, b)))
            return null;

        // Compare the items, not the fields: the capacity of a list is no difference.
        if (a is ICollection items && b is ICollection others)
            return items.Count != others.Count ? "" : items.Cast<object?>().Zip(others.Cast<object?>(), (x, y) => FindDifference(x, y, visited)).FirstOrDefault(static path => path is not null);

        foreach (FieldInfo field in FieldsOf(a.GetType()))
        {
            if (FindDifference(field.GetValue(a), field.GetValue(b), visited) is { } below)
                return $"{field.Name}/{below}";
        }

        return null;
    }

    /// <summary>The fields to compare. Those called "name" or marked as not stored are left out.</summary>
    private static IEnumerable<FieldInfo> FieldsOf(Type? type) => type is null || type == typeof(EngineObject)
        ? []
        : FieldsOf(type.BaseType).Concat(type.GetFields(OwnFields).Where(static field => field.Name != "name" && !field.IsDefined(typeof(NotStoredAttribute))));

    private sealed class ReferencePairComparer : IEqualityComparer<(object, object)>
    {
        public bool Equals((object, object) x, (object, object) y) => ReferenceEquals(x.Item1, y.Item1) && ReferenceEquals(x.Item2, y.Item2);
        public int GetHashCode((object, object) pair) => HashCode.Combine(RuntimeHelpers.GetHashCode(pair.Item1), RuntimeHelpers.GetHashCode(pair.Item2));
    }
}
