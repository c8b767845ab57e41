namespace Vantrel.Engine;

/// <summary>Names of the usual expressions, as in avatar files of version 1.</summary>
public static class ExpressionKey
{
    public const string Neutral = "neutral", Happy = "happy", Angry = "angry", Sad = "sad", Relaxed = "relaxed", Surprised = "surprised", Blink = "blink";
}

/// <summary>A facial expression, made of blend shapes.</summary>
public sealed class VrmExpression
{
    public string Name = "";

    /// <summary>Whether the expression is either off or full, never between.</summary>
    public bool IsBinary;

    public List<ExpressionShape> Shapes = [];
}

public sealed class ExpressionShape
{
    public SkinnedMeshRenderer? Renderer;
    public int Shape;
    public float Weight = 1;
}

/// <summary>What a person from an avatar file has beyond bones and skin: expressions, and hair or straps that swing.</summary>
public sealed class VrmInstance : SceneComponent
{
    public List<VrmExpression> Expressions = [];
    public List<SpringChain> Springs = [];

    private readonly Dictionary<string, float> _weights = [];
    private SpringSolver? _springs;
    private Animator? _animator;
    private bool _hasNewWeights;

    /// <summary>False keeps springs and face still.</summary>
    public bool IsUpdating { get; set; } = true;

    /// <summary>Force on all springs, in world space, besides their own gravity.</summary>
    public Vector3 ExternalForce { get; set; }

    public float GetWeight(string expression) => _weights.GetValueOrDefault(expression);

    /// <summary>Sets a weight from 0 to 1. An expression that the avatar lacks shows nothing.</summary>
    public void SetWeight(string expression, float weight)
    {
        _hasNewWeights |= GetWeight(expression) != weight;
        _weights[expression] = weight;
    }

    internal void Advance(float dt)
    {
        if (!IsUpdating || _animator is { IsPosing: false })
        {
            _springs?.Reset();
            return;
        }

        if (_hasNewWeights)
            ShowExpressions();
        (_springs ??= new SpringSolver(Springs)).Advance(dt, ExternalForce);
    }

    protected override void OnEnabled()
    {
        _animator = Object.Get<Animator>();
        _springs?.Reset();
        Object.Host.Service<AnimationService>().Add(this);
    }

    protected override void OnDisabled() => Object.Host.Service<AnimationService>().Remove(this);

    /// <summary>Expressions that share a shape add up.</summary>
    private void ShowExpressions()
    {
        _hasNewWeights = false;
        foreach (VrmExpression expression in Expressions)
        {
            foreach (ExpressionShape shape in expression.Shapes)
                shape.Renderer?.SetShapeWeight(shape.Shape, 0);
        }

        foreach (VrmExpression expression in Expressions)
        {
            float weight = Math.Clamp(GetWeight(expression.Name), 0, 1);
            if (expression.IsBinary)
                weight = weight > 0.5f ? 1 : 0;
            foreach (ExpressionShape shape in expression.Shapes)
                shape.Renderer?.SetShapeWeight(shape.Shape, shape.Renderer.GetShapeWeight(shape.Shape) + shape.Weight * weight);
        }
    }
}
