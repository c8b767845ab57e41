/*
 * Checks that stored records come back whole by filling them with test data, writing them as JSON,
 * reading that and writing it again. Records finds the types by reflection, so a new record class
 * is tested without being listed here. Filled builds the values recursively, and StandIns supplies
 * the assets they refer to and finds them again by type name when the JSON is read.
 */
using System.Numerics;
using System.Reflection;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data;

/// <summary>Content packages hold these records for years: every field that was written must be read back.</summary>
public sealed class RecordFormatTests
{
    /// <summary>
    /// Runs before the first test, so that the names of the game's types are known when records are
    /// read back.
    /// </summary>
    static RecordFormatTests() => TypeNames.AddAll(typeof(GameStart).Assembly);

    /// <summary>All stored records. Those that are made from a loose scene or a player's design are never stored.</summary>
    public static TheoryData<Type> Records => [.. typeof(GameStart).Assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(RecordAsset)) && !type.IsAbstract && type != typeof(RvlMapData) && type != typeof(DIYMapData) && !type.IsSubclassOf(typeof(AbstractDIYVehicleInfo)))
        .OrderBy(type => type.Name)];

    [Theory, MemberData(nameof(Records))]
    public void Every_field_survives_being_stored(Type type)
    {
        var references = new StandIns();
        var record = (RecordAsset)Filled(type, references, depth: 0)!;
        string json = Write(record);

        // Comparing the two texts covers all stored fields at once: one that is written but not
        // read returns to its default and changes the second text.
        Assert.Equal(json, Write(RecordJson.Read<RecordAsset>(json, references)));

        static string Write(RecordAsset record) => RecordJson.Write(record, referenceTo: static thing => thing.GetType().Name);
    }

    /// <summary>Makes test data of a type.</summary>
    private static object? Filled(Type type, StandIns references, int depth)
    {
        // Ends the recursion for types that contain themselves. The caller then keeps the field's
        // default or makes an empty list.
        if (depth > 7)
            return null;
        if (type == typeof(string))
            return "text";
        if (type.IsEnum)
            return Enum.GetValues(type).Cast<object>().Last();
        if (type == typeof(bool))
            return true;
        if (type.IsPrimitive)
            return Convert.ChangeType(7, type);
        if (type == typeof(Vector2) || type == typeof(Vector3) || type == typeof(Color))
            return Activator.CreateInstance(type, [.. Enumerable.Repeat((object)0.5f, type == typeof(Color) ? 4 : type == typeof(Vector3) ? 3 : 2)]);
        if (type == typeof(Quaternion))
            return new Quaternion(0, 1, 0, 0);
        // Assets inside a record are stored as references. At depth 0 the asset is the record
        // under test and has to be filled itself.
        if (depth > 0 && type.IsAssignableTo(typeof(EngineObject)))
            return references.Of(type);
        if (type.IsArray || type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
        {
            Type element = type.GetElementType() ?? type.GetGenericArguments()[0];
            object? item = Filled(element, references, depth + 1);
            // A null item means that the element type cannot be made, so the list stays empty.
            var items = Array.CreateInstance(element, item is null ? 0 : 2);
            for (int i = 0; i < items.Length; i++)
                items.SetValue(item, i);
            // "items" is declared as Array, so it reaches the list's constructor as one argument
            // and is not spread over several.
            return type.IsArray ? items : Activator.CreateInstance(type, items);
        }

        Type? made = type.IsAbstract ? type.Assembly.GetTypes().FirstOrDefault(other => other.IsSubclassOf(type) && !other.IsAbstract) : type;
        if (made is null)
            return null;
        object record = Activator.CreateInstance(made)!;
        foreach (FieldInfo field in made.GetFields(BindingFlags.Instance | BindingFlags.Public).Where(field => !field.IsDefined(typeof(NotStoredAttribute))))
        {
            StoredField? stored = StoredFields.Of(made).Find(field.Name);
            Assert.True(stored is not null, $"{made.Name}.{field.Name} is never stored. Has its class private state without [NotStored]?");
            // Sets the field through the same StoredField that storing relies on. Where no value
            // can be made, the default is kept.
            stored.Set(record, Filled(field.FieldType, references, depth + 1) ?? stored.Get(record));
        }

        return record;
    }

    /// <summary>Placeholders for assets that the records refer to.</summary>
    private sealed class StandIns : IReferenceResolver
    {
        /// <summary>
        /// Keeps null results too, so a type that cannot be made is searched for only once.
        /// </summary>
        private readonly Dictionary<Type, object?> _made = [];

        public object? Of(Type type)
        {
            if (!_made.TryGetValue(type, out object? made))
            {
                Type? concrete = type.IsAbstract ? typeof(GameStart).Assembly.GetTypes().FirstOrDefault(other => other.IsSubclassOf(type) && !other.IsAbstract) : type;
                _made[type] = made = concrete?.GetConstructor(Type.EmptyTypes) is null ? null : Activator.CreateInstance(concrete);
            }

            return made;
        }

        /// <summary>
        /// Relies on Of having made the object while the record was filled, and throws if no
        /// placeholder has that type name.
        /// </summary>
        public object? Find(string reference, Type kind) => _made.Values.First(thing => thing?.GetType().Name == reference);
    }
}
