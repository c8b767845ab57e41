using System.Text;

namespace Vantrel.Engine;

/// <summary>A file whose content is kept as it is: a script, a sound, a font.</summary>
public sealed class FileAsset(byte[] content) : EngineObject
{
    public byte[] Content { get; } = content;

    public string Text => Encoding.UTF8.GetString(Content);
}
