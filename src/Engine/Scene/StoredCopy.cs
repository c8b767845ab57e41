using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// Copies stored values. References into a tree that is being copied lead to the copy; arrays, lists and records are copied;
/// everything else is shared. The work is compiled once for each class, since maps and vehicles copy thousands of components.
/// </summary>
internal static class StoredCopy
{
    private static readonly Func<object, object> Clone = typeof(object)
        .GetMethod("MemberwiseClone", BindingFlags.Instance | BindingFlags.NonPublic)!.CreateDelegate<Func<object, object>>();

    /// <summary>Copies a record with all its stored fields. Fields that are not stored are shared with the original.</summary>
    public static T Of<T>(T record)
    {
        if (record is null)
            return record;

        object copy = Clone(record);
        StoredFields.Of(copy.GetType()).Copy(record, copy);
        return (T)copy;
    }

    /// <summary>Compiles a function that copies each stored field from its first argument to its second.</summary>
    public static Action<object, object> Compile(StoredFields fields)
    {
        ParameterExpression source = Expression.Parameter(typeof(object));
        ParameterExpression copy = Expression.Parameter(typeof(object));
        if (fields.All.Count == 0)
            return static (_, _) => { };

        ParameterExpression from = Expression.Variable(fields.Type);
        ParameterExpression to = Expression.Variable(fields.Type);
        List<Expression> steps =
        [
            Expression.Assign(from, Expression.Convert(source, fields.Type)),
            Expression.Assign(to, Expression.Convert(copy, fields.Type)),
            .. fields.All.Select(field => Assign(field, from, to))
        ];
        return Expression.Lambda<Action<object, object>>(Expression.Block([from, to], steps), source, copy).Compile();
    }

    private static Expression Assign(StoredField field, Expression from, Expression to)
    {
        Expression value = Access(field, from);
        if (Taker(field.Type, field.Kind) is { } taker)
            value = Expression.Call(taker, value);
        return Expression.Assign(Access(field, to), value);
    }

    private static Expression Access(StoredField field, Expression owner)
    {
        // A private member of a base class can only be accessed through that class.
        Type home = field.Member.DeclaringType!;
        return Expression.MakeMemberAccess(owner.Type == home ? owner : Expression.Convert(owner, home), field.Member);
    }

    /// <summary>The method that makes the copy's value from the source's; null if both are the same.</summary>
    private static MethodInfo? Taker(Type type, StoredKind kind) => kind switch
    {
        StoredKind.Node => Method(nameof(TakeNode), type),
        StoredKind.Array => Method(nameof(TakeArray), type.GetElementType()!),
        StoredKind.List => Method(nameof(TakeList), type.GetGenericArguments()[0]),
        StoredKind.Record => type.IsValueType ? Method(nameof(TakeStruct), type) : Method(nameof(TakeRecord), type),
        _ => null
    };

    private static MethodInfo Method(string name, Type type) =>
        typeof(StoredCopy).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic)!.MakeGenericMethod(type);

    private static T? TakeNode<T>(T? node) where T : class => node switch
    {
        SceneComponent component => (T)(object)(component.Twin ?? component),
        SceneObject thing => (T)(object)(thing.Twin ?? thing),
        Transform transform => (T)(object)(transform.Object.Twin ?? transform.Object).Transform,
        _ => node
    };

    private static T[]? TakeArray<T>(T[]? array)
    {
        if (array is null || array.Length == 0)
            return array;

        var copy = (T[])array.Clone();
        TakeEach(copy.AsSpan());
        return copy;
    }

    private static List<T>? TakeList<T>(List<T>? list)
    {
        if (list is null)
            return null;

        var copy = new List<T>(list);
        TakeEach(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(copy));
        return copy;
    }

    private static void TakeEach<T>(Span<T> items)
    {
        if (Element<T>.Take is not { } take)
            return;

        foreach (ref T item in items)
            item = take(item);
    }

    private static T? TakeRecord<T>(T? record) where T : class
    {
        if (record is null)
            return null;

        // A record that contains itself must end in an exception, not in a stack overflow, which would end the process.
        RuntimeHelpers.EnsureSufficientExecutionStack();
        object copy = Activator.CreateInstance(record.GetType())!;
        StoredFields.Of(record.GetType()).Copy(record, copy);
        return (T)copy;
    }

    private static T TakeStruct<T>(T value) where T : struct => Struct<T>.Take(value);

    /// <summary>Copies one element of an array or list; null if elements can be shared.</summary>
    private static class Element<T>
    {
        public static readonly Func<T, T>? Take = Taker(typeof(T), StoredKinds.Of(typeof(T)))?.CreateDelegate<Func<T, T>>();
    }

    private static class Struct<T> where T : struct
    {
        public static readonly Func<T, T> Take = Compile();

        private static Func<T, T> Compile()
        {
            // A struct is copied as a whole, so fields that are not stored keep their values.
            ParameterExpression value = Expression.Parameter(typeof(T));
            IEnumerable<Expression> steps = StoredFields.Of(typeof(T)).All
                .Where(field => Taker(field.Type, field.Kind) is not null)
                .Select(field => Assign(field, value, value));
            return Expression.Lambda<Func<T, T>>(Expression.Block([.. steps, value]), value).Compile();
        }
    }
}
