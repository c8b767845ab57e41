using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// Counts the pixels that each program shades in each pass, by occlusion queries. A pixel does not count if it fails the depth test. With
/// MSAA a pixel that is partly covered counts in part.
/// </summary>
internal sealed class GlPixelCounter(GL gl) : IDisposable
{
    private readonly List<(string Pass, GlProgram Program, uint Query, int Samples)> _asked = [];
    private readonly Dictionary<(string Pass, GlProgram Program), long> _counts = [];
    private bool _isCounting;

    /// <summary>Returns all counts since the first call of <see cref="Begin"/>.</summary>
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

    /// <summary>Counts the pixels of the following draw calls for this program.</summary>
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
