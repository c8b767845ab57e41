/*
 * Builds the protobuf-net model behind Wire and adjusts each record type's fields when the library
 * adds it.
 */
using ProtoBuf.Meta;

namespace Vantrel.Protocol;

/// <summary>Serialization settings for all wire records. Lists of numbers are packed.</summary>
internal static class WireModel
{
    public static RuntimeTypeModel Model { get; } = Create();

    private static RuntimeTypeModel Create()
    {
        RuntimeTypeModel model = RuntimeTypeModel.Create("wire");
        model.SkipZeroLengthPackedArrays = true;
        // Attached before any type is added, since earlier ones would miss Shape.
        model.AfterApplyDefaultBehaviour += static (_, added) => Shape(added.MetaType);
        return model;
    }

    private static void Shape(MetaType type)
    {
        foreach (ValueMember field in type.GetFields())
        {
            // Empty texts are not written; reading then leaves the property's own initial value.
            if (field.MemberType == typeof(string))
                field.DefaultValue = "";
            if (field.ItemType is { IsPrimitive: true } or { IsEnum: true })
                field.IsPacked = true;
        }
    }
}
