using Vantrel.Core.GameMode;

namespace Vantrel.Core.Agent;

/// <summary>The result of a tool.</summary>
public sealed class AgentToolResult
{
    public bool Ok { get; private init; }

    /// <summary>The reply, or the caption of the image.</summary>
    public string Text { get; private init; } = "";

    /// <summary>The reason for a failure.</summary>
    public string Error { get; private init; } = "";
    public byte[]? ImageJpeg { get; private init; }
    public int ImageWidth { get; private init; }
    public int ImageHeight { get; private init; }

    /// <summary>Number of steps that the tool has added to the undo stack.</summary>
    public int CommandsPushed { get; private init; }

    public static AgentToolResult Success(string text, int commandsPushed = 0) => new() { Ok = true, Text = text, CommandsPushed = commandsPushed };
    public static AgentToolResult Fail(string error) => new() { Error = error };

    public static AgentToolResult Image(byte[] jpeg, int width, int height, string text) =>
        new() { Ok = true, Text = text, ImageJpeg = jpeg, ImageWidth = width, ImageHeight = height };

    public static AgentToolResult From(WorkshopOpResult result) => result.Ok ? Success(result.Message, result.CommandsPushed) : Fail(result.Message);

    public string ToPlainText() => Ok ? Text : $"ERROR: {Error}";
}
