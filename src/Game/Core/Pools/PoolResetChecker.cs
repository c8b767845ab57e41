using System.Collections;
using System.Reflection;

namespace Vantrel.Core;

/// <summary>Marks a field of a pooled class that <see cref="IRecyable.OnRecycled"/> keeps on purpose, with the reason.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class KeepOnRecycleAttribute(string reason) : Attribute
{
    public string Reason => reason;
}

/// <summary>
/// Finds fields that a pooled object has not reset, and that would leak into its next use. Debug builds and a test check every object that
/// returns to a pool of <see cref="RecycleClassManager"/>.
/// </summary>
public static class PoolResetChecker
{
    private const BindingFlags OwnMembers = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly Dictionary<Type, FieldInfo[]> Fields = [];
    private static readonly Dictionary<Type, object> Fresh = [];
#if DEBUG
    private static readonly HashSet<string> Reported = [];
#endif

    /// <summary>Called with each field that differs from a new object. Null disables the check.</summary>
    public static Action<string>? Reporter { get; set; }
#if DEBUG
        = static field =>
        {
            if (Reported.Add(field))
                GameLog.Error(LogModule.System, $"{field} keeps what a life has left there. OnRecycled has to put it back.");
        };
#endif

    internal static void Check(object recycled)
    {
        Type type = recycled.GetType();
        if (Reporter is null || type.GetConstructor(Type.EmptyTypes) is null)
            return;

        if (!Fresh.TryGetValue(type, out object? fresh))
            Fresh.Add(type, fresh = Activator.CreateInstance(type)!);
        Compare(recycled, fresh, type.Name, new HashSet<object>(ReferenceEqualityComparer.Instance));
    }

    private static void Compare(object? left, object? fresh, string path, HashSet<object> seen)
    {
        if (ReferenceEquals(left, fresh) || CountOf(left) is 0 && CountOf(fresh) is 0)
            return;

        if (left is null || fresh is null || left.GetType() != fresh.GetType())
            Reporter!(path);
        else if (left is string || left.GetType() is { IsPrimitive: true } or { IsEnum: true })
            Tell(left.Equals(fresh));
        else if (left is System.Delegate listener)
            Tell(listener.Method == ((System.Delegate)fresh).Method);
        else if (left is Array items && left.GetType().GetElementType()!.IsPrimitive)
            Tell(items.Cast<object>().SequenceEqual(((Array)fresh).Cast<object>()));
        else if (CountOf(left) is { } count)
            Tell(count == CountOf(fresh));
        else if (left.GetType().IsValueType || seen.Add(left))
        {
            foreach (FieldInfo field in FieldsOf(left.GetType()))
                Compare(field.GetValue(left), field.GetValue(fresh), $"{path}.{NameOf(field)}", seen);
        }

        void Tell(bool isAsNew)
        {
            if (!isAsNew)
                Reporter!(path);
        }
    }

    /// <summary>Number of items in a collection; null if the value is none. A list that has not been created yet counts as empty.</summary>
    private static int? CountOf(object? value) =>
        value is null ? 0 : value is ICollection items ? items.Count : value.GetType().GetProperty("Count", typeof(int))?.GetValue(value) as int?;

    private static FieldInfo[] FieldsOf(Type type)
    {
        if (Fields.TryGetValue(type, out FieldInfo[]? known))
            return known;

        var all = new List<FieldInfo>();
        for (Type? at = type; at is not null && at != typeof(object); at = at.BaseType)
            all.AddRange(at.GetFields(OwnMembers).Where(static field => !field.IsDefined(typeof(KeepOnRecycleAttribute))));
        return Fields[type] = [.. all];
    }

    private static string NameOf(FieldInfo field) => field.Name is ['<', .. var name] ? name[..name.IndexOf('>')] : field.Name;
}
