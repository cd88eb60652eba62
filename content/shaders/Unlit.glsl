// Solid surfaces in the very colours they are given.
@include Textured

@vertex
void main() { PlaceTextured(); }

@fragment
out vec4 shown;

void main() { shown = vec4((color * texture(_MainTex, coordinate)).rgb, 1.0); }
