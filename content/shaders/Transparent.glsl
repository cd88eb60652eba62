// Surfaces that let through what lies behind them, as far as their alpha says.
@include Textured
@queue transparent
@blend alpha
@cull none
@depth read

@vertex
void main() { PlaceTextured(); }

@fragment
out vec4 shown;

void main() { shown = color * texture(_MainTex, coordinate); }
