using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// Counts the pixels that each program colours in each pass: those that nothing in front of them hides by then. Where there are
/// several samples in a pixel, one that is covered in part counts in part.
/// </summary>
internal sealed class GlPixelCounter(GL gl) : IDisposable
{
    private readonly List<(string Pass, GlProgram Program, uint Query, int Samples)> _asked = [];
    private readonly Dictionary<(string Pass, GlProgram Program), long> _counts = [];
    private bool _isCounting;

    /// <summary>All since it began.</summary>
    public IReadOnlyList<PixelCount> Take()
    {
        End();
        foreach ((string pass, GlProgram program, uint query, int samples) in _asked)
        {
            gl.GetQueryObject(query, QueryObjectParameterName.Result, out long passed);
            gl.DeleteQuery(query);
            _counts[(pass, program)] = _counts.GetValueOrDefault((pass, program)) + passed / samples;
        }

        _asked.Clear();
        return [.. _counts.Select(static count => new PixelCount(count.Key.Pass, count.Key.Program.Name, count.Value))];
    }

    /// <summary>Whatever is drawn from now on is drawn with this program.</summary>
    public void Begin(string pass, GlProgram program)
    {
        End();
        uint query = gl.GenQuery();
        gl.BeginQuery(QueryTarget.SamplesPassed, query);
        _asked.Add((pass, program, query, Math.Max(1, gl.GetInteger(GLEnum.Samples))));
        _isCounting = true;
    }

    public void End()
    {
        if (_isCounting)
            gl.EndQuery(QueryTarget.SamplesPassed);
        _isCounting = false;
    }

    public void Dispose() => Take();
}
