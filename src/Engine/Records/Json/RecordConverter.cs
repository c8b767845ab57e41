/*
 * Turns records into JSON and back by walking the RecordMember table of their actual class. Read
 * settles the class, reuses the old object or creates one, and leaves the members to Fill, which
 * also serves callers that already have an object. Set hands each value to the converter of its
 * field, which leads back here for nested records. BeforeStoring runs before the fields are taken
 * from the object, AfterReading once they are set.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Records as objects with a member for each stored field. A class that differs from the declared one is named first.</summary>
internal sealed class RecordConverter(Type declared) : ValueConverter
{
    private const string ClassName = "$type";

    public override bool FillsInPlace => true;

    public static void Fill(object record, JsonElement json, IReferenceResolver? resolver)
    {
        if (json.ValueKind != JsonValueKind.Object)
            throw Mismatch($"a {record.GetType().Name}", json);

        Type type = record.GetType();
        RecordMember[] members = RecordMember.Of(type);
        RecordMember? member = null;
        foreach (JsonProperty named in json.EnumerateObject())
        {
            // A name that is passed over leaves member as it was, so the next guess still starts
            // after the last field that was found.
            if (RecordMember.Find(members, member, named, type) is not { } found)
                continue;

            member = found;
            try
            {
                Set(record, member, named.Value, resolver);
            }
            catch (BadDataException e)
            {
                // Each level puts its field name in front, so the message reads like a path to the
                // fault. Fields set before it keep their new values, and AfterReading is not
                // called.
                throw new BadDataException($"{member.Field.Name}: {e.Message}", e);
            }
        }

        (record as IStoredCallbacks)?.AfterReading();
    }

    public override object? Read(JsonElement json, object? old, IReferenceResolver? resolver)
    {
        if (json.ValueKind == JsonValueKind.Null)
            return null;

        // The old object is kept only if its class is exactly the one the text asks for. Without
        // "$type" that is the declared class, so an object of a subclass is replaced by a new one.
        object record = old is not null && old.GetType() == TypeIn(json) ? old : Create(json);
        Fill(record, json, resolver);
        return record;
    }

    /// <summary>Creates an empty record of the right class for the text.</summary>
    public object Create(JsonElement json)
    {
        Type type = TypeIn(json);
        try
        {
            // Needs a public constructor without parameters. Only its absence is reported as bad
            // data; an exception thrown inside the constructor passes through.
            return Activator.CreateInstance(type)!;
        }
        catch (MissingMethodException e)
        {
            throw new BadDataException($"a {type.Name} cannot be written out in a text", e);
        }
    }

    public override void Write(object? value, RecordOutput output)
    {
        if (value is null)
        {
            output.Json.WriteNullValue();
            return;
        }

        Type type = value.GetType();
        (value as IStoredCallbacks)?.BeforeStoring();
        output.Json.WriteStartObject();
        // TypeIn assumes the declared class when no name is given, so only a different one has to
        // be named.
        if (type != declared)
            output.Json.WriteString(ClassName, output.Style.KeepsModule ? TypeNames.NameWithModule(type) : TypeNames.NameOf(type));
        foreach (RecordMember member in RecordMember.Of(type))
        {
            object? kept = member.Field.Get(value);
            if (member.IsLeftOut(kept))
                continue;

            output.Json.WritePropertyName(member.Name);
            member.Form.Write(kept, output);
        }

        output.Json.WriteEndObject();
    }

    private static void Set(object record, RecordMember member, JsonElement json, IReferenceResolver? resolver)
    {
        ValueConverter form = member.Form;
        // A nested record or vector gets its current value to build on. Structs come back as a new
        // value, so the result must be stored again.
        object? value = form.Read(json, form.FillsInPlace ? member.Field.Get(record) : null, resolver);
        // Null for a nested record, text or list leaves the field as it is; null for a reference
        // or nullable value clears it.
        if (value is not null || form.AcceptsNull)
            member.Field.Set(record, value);
    }

    /// <summary>
    /// A value that is no object also yields the declared class if that is not abstract; Fill then
    /// refuses the value.
    /// </summary>
    private Type TypeIn(JsonElement json)
    {
        // A sealed class has no subclasses, so the search can be skipped.
        if (!declared.IsSealed && json.ValueKind == JsonValueKind.Object && json.TryGetProperty(ClassName, out JsonElement name))
        {
            return name.ValueKind == JsonValueKind.String && TypeNames.TryFind(name.GetString()!, declared, out Type? type)
                ? type
                : throw Mismatch($"the name of a {declared.Name}", name);
        }

        return declared.IsAbstract ? throw new BadDataException($"it does not say with \"{ClassName}\" which {declared.Name} it is") : declared;
    }
}
