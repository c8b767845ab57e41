using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using ProtoBuf;

namespace Vantrel.Server;

/// <summary>
/// Detects numbers that are not finite, positions beyond all maps, and invalid rotations: a single one would spread through every game's
/// physics.
/// </summary>
internal static class MessageValidator
{
    private static readonly ConcurrentDictionary<Type, Func<WireRecord, bool>> Checks = new();

    public static bool IsValid(WireRecord? record) => record is null || Checks.GetOrAdd(record.GetType(), CheckOf)(record);

    // The check is compiled once for each message type, as it runs for every pose.
    private static Func<WireRecord, bool> CheckOf(Type type)
    {
        if (type == typeof(Network.Battle.Vector3))
            return static record => Plausible.IsPosition((Network.Battle.Vector3)record);
        if (type == typeof(Network.Battle.Quaternion))
            return static record => Plausible.IsRotation((Network.Battle.Quaternion)record);

        ParameterExpression record = Expression.Parameter(typeof(WireRecord));
        Expression isValid = Expression.Constant(true);
        foreach (PropertyInfo field in type.GetProperties().Where(static field => field.IsDefined(typeof(ProtoMemberAttribute))))
        {
            Expression value = Expression.Property(Expression.Convert(record, type), field);
            Type kind = field.PropertyType;
            Expression? check = kind == typeof(float) || kind == typeof(double) ? Expression.Call(kind, "IsFinite", null, value)
                : kind.IsAssignableTo(typeof(WireRecord)) ? Expression.Call(typeof(MessageValidator), nameof(IsValid), null, value)
                : kind.IsAssignableTo(typeof(IEnumerable<WireRecord>)) ? Expression.Call(typeof(MessageValidator), nameof(AreValid), null, value)
                : null;
            if (check is not null)
                isValid = Expression.AndAlso(isValid, check);
        }

        return Expression.Lambda<Func<WireRecord, bool>>(isValid, record).Compile();
    }

    private static bool AreValid(IEnumerable<WireRecord> records) => records.All(IsValid);
}
