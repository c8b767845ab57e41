/*
 * Puts explanations into emitted YAML: a member carries its text in an attribute, and the visitor,
 * chained into serialization, emits that text before the member's key.
 */
using CustomAttributes;
using YamlDotNet.Core;
using YamlDotNet.Core.Events;
using YamlDotNet.Serialization;
using YamlDotNet.Serialization.ObjectGraphVisitors;

namespace Vantrel.Core;

/// <summary>Explains a field in a YAML file that players edit.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class YamlCommentAttribute(string comment) : Attribute
{
    public string Comment => comment;
}

/// <summary>Writes the comments above their fields.</summary>
internal sealed class YamlCommentVisitor(IObjectGraphVisitor<IEmitter> next) : ChainedObjectGraphVisitor(next)
{
    public override bool EnterMapping(IPropertyDescriptor key, IObjectDescriptor value, IEmitter context, ObjectSerializer serializer)
    {
        // An explicit comment wins over a label, whose text is written as it stands, without a
        // look-up.
        string? comment = key.GetCustomAttribute<YamlCommentAttribute>()?.Comment ?? key.GetCustomAttribute<LocalizedLabelAttribute>()?.Text;
        if (value.Value is not null && comment is not null)
            context.Emit(new Comment($"@Comment: {comment} @Type: {value.Value.GetType().Name}", isInline: false));
        // The next visitor in the chain decides whether the entry itself is written.
        return base.EnterMapping(key, value, context, serializer);
    }
}
