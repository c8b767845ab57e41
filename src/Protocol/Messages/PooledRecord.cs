using System.Collections;
using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using ProtoBuf;

namespace GServerSharedLibs.Message.Recycle;

/// <summary>
/// Base of pooled records. Recycling resets all fields to those of a new record. Pooled records inside it stay, since the next use needs them too;
/// those of a received <see cref="NestRecycleList{T}"/> return to their pools.
/// </summary>
public abstract class PooledRecord : WireRecord, IRecyclableMessage
{
    private static readonly ConcurrentDictionary<Type, Action<PooledRecord, bool>> Resets = new();

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        Resets.GetOrAdd(GetType(), static type => ResetOf(type))(this, isNested);
    }

    // The reset is compiled once for each type of record. Written by hand, it would be the longest part of the protocol, and a forgotten line
    // would show up as a value in somebody else's message.
    private static Action<PooledRecord, bool> ResetOf(Type type)
    {
        object fresh = Activator.CreateInstance(type)!;
        ParameterExpression pooled = Expression.Parameter(typeof(PooledRecord)), isNested = Expression.Parameter(typeof(bool));
        ParameterExpression record = Expression.Variable(type);
        List<Expression> steps = [Expression.Assign(record, Expression.Convert(pooled, type))];
        foreach (PropertyInfo field in type.GetProperties())
        {
            if (field.IsDefined(typeof(ProtoMemberAttribute)))
                steps.Add(Reset(Expression.Property(record, field), field, isNested, fresh));
        }

        return Expression.Lambda<Action<PooledRecord, bool>>(Expression.Block([record], steps), pooled, isNested).Compile();
    }

    private static Expression Reset(MemberExpression value, PropertyInfo field, Expression isNested, object fresh)
    {
        Type type = field.PropertyType;
        if (field.DeclaringType!.GetMethod("Reset" + field.Name) is { } makeAbsent)
            return Expression.Call(value.Expression, makeAbsent);
        if (!field.CanWrite)
            return Expression.Call(typeof(PooledRecord), nameof(Empty), null, value, isNested);
        if (type.IsAssignableTo(typeof(IRecyclableMessage)))
            return Expression.Call(typeof(PooledRecord), nameof(ResetInner), null, value, isNested);
        return Expression.Assign(value, Expression.Constant(field.GetValue(fresh), type));
    }

    private static void Empty(ICollection items, bool isNested)
    {
        if (isNested && items is IRecyclableMessage pooled)
            pooled.OnRecycled(isNested);
        else if (items is IList list)
            list.Clear();
        else
            ((IDictionary)items).Clear();
    }

    private static void ResetInner(IRecyclableMessage? inner, bool isNested)
    {
        if (isNested)
            inner?.OnRecycled(isNested);
    }
}
