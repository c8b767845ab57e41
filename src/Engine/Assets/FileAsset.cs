using System.Text;

namespace Vantrel.Engine;

/// <summary>A file that whoever uses it understands by himself: a script, a sound, a font.</summary>
public sealed class FileAsset(byte[] content) : EngineObject
{
    public byte[] Content { get; } = content;

    public string Text => Encoding.UTF8.GetString(Content);
}
