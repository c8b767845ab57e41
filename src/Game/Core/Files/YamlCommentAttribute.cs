using YamlDotNet.Core;
using YamlDotNet.Core.Events;
using YamlDotNet.Serialization;
using YamlDotNet.Serialization.ObjectGraphVisitors;

namespace Vantrel.Core;

/// <summary>What a field of a YAML file means to whoever edits it.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class YamlCommentAttribute(string comment) : Attribute
{
    public string Comment => comment;
}

/// <summary>Writes the comments above their fields.</summary>
internal sealed class YamlCommentVisitor(IObjectGraphVisitor<IEmitter> next) : ChainedObjectGraphVisitor(next)
{
    public override bool EnterMapping(IPropertyDescriptor key, IObjectDescriptor value, IEmitter context, ObjectSerializer serializer)
    {
        if (value.Value is not null && key.GetCustomAttribute<YamlCommentAttribute>() is { } explained)
            context.Emit(new Comment($"@Comment: {explained.Comment} @Type: {value.Value.GetType().Name}", isInline: false));
        return base.EnterMapping(key, value, context, serializer);
    }
}
